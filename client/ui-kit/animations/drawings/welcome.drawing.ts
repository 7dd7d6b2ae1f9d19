import { Component } from '@angular/core';

import { DrawingDirective } from './drawing.directive';

/** The picture of the welcome: the people of a care team, who answer each other. */
@Component({
  selector: 'vyn-welcome-drawing',
  templateUrl: './welcome.drawing.html',
  styleUrl: './scene.scss',
  styles: `
    .portrait {
      fill: color-mix(in srgb, currentcolor 20%, var(--color-surface-flat));
    }
    .skin {
      fill: var(--skin);
    }
    .hair {
      fill: var(--hair);
    }
    .wear {
      fill: currentcolor;
    }
    .shade {
      fill: rgb(0 0 0 / 14%);
    }
    .face {
      fill: #22221f;
    }
    .face path {
      fill: none;
      stroke: #22221f;
      stroke-width: 1.5;
      stroke-linecap: round;
    }
    .coat {
      fill: #eeedea;
    }
    .seam {
      fill: none;
      stroke: #d9d9d5;
    }
    .stethoscope {
      fill: none;
      stroke: #43413d;
      stroke-width: 1.75;
      stroke-linecap: round;
    }
    .bell {
      fill: #43413d;
    }
    .sign {
      stroke-width: 2;
    }
    :host(.moving) .person {
      animation: nod 3.2s ease-in-out infinite;
    }
    @keyframes nod {
      50% {
        translate: 0 -3px;
      }
    }
  `,
})
export class WelcomeDrawing extends DrawingDirective {
  protected readonly people = [
    { x: 14, y: 40, hue: 'teal', style: 'bun', skin: '#e8b08c', hair: '#5a3422', delay: '0s' },
    {
      x: 92,
      y: 24,
      hue: 'blue',
      style: 'short',
      skin: '#8d5a3c',
      hair: '#22160f',
      delay: '-1.2s',
      isDoctor: true,
    },
    { x: 170, y: 44, hue: 'green', style: 'cap', skin: '#f2c6a4', hair: '#a8602c', delay: '-2.1s' },
    {
      x: 248,
      y: 26,
      hue: 'purple',
      style: 'long',
      skin: '#c98d62',
      hair: '#2c1a14',
      delay: '-0.6s',
      isDoctor: true,
    },
    { x: 326, y: 42, hue: 'orange', style: 'curly', skin: '#6f452d', hair: '#1c120d', delay: '-1.7s' },
  ];
  protected readonly bubbles = [
    { x: 60, y: 20, hue: 'red', sign: 'M20 20.5l-5.5-5.5a3.6 3.6 0 0 1 5.5-4.5a3.6 3.6 0 0 1 5.5 4.5z' },
    { x: 216, y: 22, hue: 'green', sign: 'M14.5 14.5l4 4 7.5-8' },
    { x: 138, y: 4, hue: 'blue', sign: 'M13.5 14h.01M20 14h.01M26.5 14h.01' },
  ];
}
