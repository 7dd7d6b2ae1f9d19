/*
 * Shows a heading and nothing else, with no state or input.
 */
import { Component } from '@angular/core';

@Component({ selector: 'gallery-controls', template: '<h1>Controls</h1>' })
export class ControlsPage {}
