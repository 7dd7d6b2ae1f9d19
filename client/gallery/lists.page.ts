import { Component } from '@angular/core';

@Component({ selector: 'gallery-lists', template: '<h1>Lists</h1>' })
export class ListsPage {}
