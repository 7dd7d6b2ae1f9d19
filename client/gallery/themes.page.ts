/*
 * Shows a bare heading and holds no state or logic.
 */
import { Component } from '@angular/core';

@Component({ selector: 'gallery-themes', template: '<h1>Themes</h1>' })
export class ThemesPage {}
