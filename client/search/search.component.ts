import { Component, DestroyRef, inject } from '@angular/core';

import { UsersFacade } from '@client/orgs/users/users.facade';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';

import { SearchHistoryComponent } from './history/search-history.component';
import { SearchInputComponent } from './input/search-input.component';
import { SearchResultsComponent } from './results/search-results.component';
import { SearchState } from './state/search-state';

/** The page that searches messages and files of the org. */
@Component({
  selector: 'halvio-search',
  imports: [SearchHistoryComponent, SearchInputComponent, SearchResultsComponent],
  template: `
    <div class="content">
      <h1 class="visually-hidden">Search</h1>
      <halvio-search-input #field (filterChange)="state.updateFilters($event)" />
      @if (state.searchIsActive()) {
        <halvio-search-results />
      } @else {
        <halvio-search-history (handleSearch)="field.updateSearchText($event)" />
      }
    </div>
  `,
  hostDirectives: [KeepFocusDirective],
  styles: `
    :host {
      display: flex;
      justify-content: center;
      height: 100%;
    }

    .content {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: 16px;
      min-width: 0;
      max-width: 808px;
      padding: 20px 24px 0;
    }
  `,
})
export class SearchComponent {
  protected readonly state = inject(SearchState);
  constructor() {
    // The filter by author lists everybody.
    void inject(UsersFacade).loadAllUsers();
    inject(DestroyRef).onDestroy(this.state.open());
  }
}
