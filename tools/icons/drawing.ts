import { Shape } from './shape';

/** One shape of an icon. It paints in the colour of the text around the icon unless it says otherwise. */
export interface Layer {
  readonly shape: Shape;
  readonly opacity?: number;
  /** A fixed colour; `none` leaves the paint to the style sheet. */
  readonly fill?: string;
  readonly className?: string;
}

export interface Artwork {
  /** Width and height in units, if they aren't 24. */
  readonly canvas?: readonly [number, number];
  /** The size attribute of the root element, which only two icons have. */
  readonly size?: number;
  /** Finished markup, for icons that aren't made of filled shapes. */
  readonly markup?: string;
  readonly layers?: readonly Layer[];
}

/**
 * How an icon is drawn. A text is the name of a drawing in the icon library; its style follows from the end
 * of the icon's own name.
 */
export type Drawing = string | Shape | readonly Layer[] | Artwork;

export type Drawings = Readonly<Record<string, Drawing>>;

/** The opacity of the tone under a line drawing. */
export const TONE = 0.2;

export const tone = (shape: Shape): Layer => ({ shape, opacity: TONE });

/** A line drawing over a tone. */
export const duotone = (body: Shape, lines: Shape): readonly Layer[] => [tone(body), { shape: lines }];
