import { Component } from '@angular/core';

@Component({ selector: 'gallery-fields', template: '<h1>Fields</h1>' })
export class FieldsPage {}
