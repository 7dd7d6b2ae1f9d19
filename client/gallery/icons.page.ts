import { Component } from '@angular/core';

@Component({ selector: 'gallery-icons', template: '<h1>Icons</h1>' })
export class IconsPage {}
