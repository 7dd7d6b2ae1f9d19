import { Service, computed } from '@angular/core';
import { patchState, signalState } from '@ngrx/signals';

/** The width of the collapsed left bar. */
const COLLAPSED_WIDTH = 57;

/** The left bar's layout: the shell writes it, the desktop title bar follows it. */
@Service()
export class AppShellService {
  readonly state = signalState({
    leftBarWidth: 300,
    leftBarCollapsed: false,
    /** The collapsed bar floats over the page. */
    leftBarFloating: false,
    /** True for the short moment in which a floating bar becomes a fixed one. */
    leftBarPinning: false,
    isHoveringOverSidebar: false,
    isHoveringOverHistoryControls: false,
  });

  readonly leftBarWidth = this.state.leftBarWidth;
  readonly leftBarCollapsed = this.state.leftBarCollapsed;
  /** The room that the left bar takes beside the page. */
  readonly leftBarRoom = computed(() =>
    this.state.leftBarCollapsed() ? COLLAPSED_WIDTH : this.state.leftBarWidth(),
  );
  readonly leftBarFloating = this.state.leftBarFloating;
  readonly leftBarPinning = this.state.leftBarPinning;
  readonly isHoveringOverSidebarOrHistory = computed(
    () => this.state.isHoveringOverSidebar() || this.state.isHoveringOverHistoryControls(),
  );

  setLeftBarWidth(leftBarWidth: number): void {
    patchState(this.state, { leftBarWidth });
  }

  setLeftBarCollapsed(leftBarCollapsed: boolean): void {
    patchState(this.state, { leftBarCollapsed });
  }

  setLeftBarFloating(leftBarFloating: boolean): void {
    patchState(this.state, { leftBarFloating });
  }

  setLeftBarPinning(leftBarPinning: boolean): void {
    patchState(this.state, { leftBarPinning });
  }

  setIsHoveringOverSidebar(isHoveringOverSidebar: boolean): void {
    patchState(this.state, { isHoveringOverSidebar });
  }

  setIsHoveringOverHistoryControls(isHoveringOverHistoryControls: boolean): void {
    patchState(this.state, { isHoveringOverHistoryControls });
  }
}
