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
    <h1 class="visually-hidden">Search</h1>
    <halvio-search-input #field (filterChange)="state.updateFilters($event)" />
    @if (state.searchIsActive()) {
      <halvio-search-results />
    } @else {
      <halvio-search-history (handleSearch)="field.updateSearchText($event)" />
    }
  `,
  hostDirectives: [KeepFocusDirective],
  styles: `
    // What scrolls fills the page, and its content stands in a column in the middle.
    :host {
      --column-start: max(24px, 50cqw - 380px);

      display: flex;
      flex-direction: column;
      gap: 16px;
      height: 100%;
      padding-top: 20px;
      container-type: inline-size;
    }

    halvio-search-input {
      margin: 0 var(--column-start);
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
