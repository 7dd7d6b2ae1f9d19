import type { Path, PathOp } from 'canvaskit-wasm';

import { kit } from './kit';
import { pathData } from './path-data';

/** Lines of the set are this wide, in units of the 24-unit canvas. */
export const LINE = 1.5;

const CENTRE = 12;

/** An area of the canvas. Its methods return a new one and never change it. */
export class Shape {
  private constructor(private readonly path: Path) {}

  static of(data: string): Shape {
    const path = kit.Path.MakeFromSVGString(data);
    if (!path) {
      throw new Error(`Not a path: ${data}`);
    }
    return new Shape(path);
  }

  plus(...others: Shape[]): Shape {
    return this.combined(kit.PathOp.Union, others);
  }

  minus(...others: Shape[]): Shape {
    return this.combined(kit.PathOp.Difference, others);
  }

  and(...others: Shape[]): Shape {
    return this.combined(kit.PathOp.Intersect, others);
  }

  /** This shape with a margin of `by` around it. */
  grow(by: number): Shape {
    return this.plus(this.outline(2 * by));
  }

  /** This shape without its outermost `by`. */
  shrink(by: number): Shape {
    return this.minus(this.outline(2 * by));
  }

  /** The line along this shape's edge, half inside and half outside. */
  outline(width: number): Shape {
    return this.stroked(width);
  }

  stroked(width: number, cap = kit.StrokeCap.Round, join = kit.StrokeJoin.Round): Shape {
    const stroked = this.path.makeStroked({ width, cap, join, miter_limit: 8, precision: 16 });
    if (!stroked) {
      throw new Error('Nothing to stroke.');
    }
    return new Shape(stroked).simplified();
  }

  /** Keeps only what lies within `by` of the edge on the inside: a solid shape as a line drawing. */
  hollow(by = LINE): Shape {
    return this.and(this.outline(2 * by));
  }

  move(dx: number, dy: number): Shape {
    return this.transformed([1, 0, dx, 0, 1, dy, 0, 0, 1]);
  }

  scale(x: number, y = x, cx = CENTRE, cy = CENTRE): Shape {
    return this.transformed([x, 0, cx - cx * x, 0, y, cy - cy * y, 0, 0, 1]);
  }

  /** Turns clockwise, as seen on the screen. */
  turn(degrees: number, cx = CENTRE, cy = CENTRE): Shape {
    const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
    return this.transformed([
      cos,
      -sin,
      cx - cos * cx + sin * cy,
      sin,
      cos,
      cy - sin * cx - cos * cy,
      0,
      0,
      1,
    ]);
  }

  /** Scales and moves the shape to fill the given box. */
  fit(left: number, top: number, right: number, bottom: number): Shape {
    const box = this.box();
    const x = (right - left) / (box.right - box.left);
    const y = (bottom - top) / (box.bottom - box.top);
    return this.transformed([x, 0, left - box.left * x, 0, y, top - box.top * y, 0, 0, 1]);
  }

  box(): { left: number; top: number; right: number; bottom: number } {
    const [left = 0, top = 0, right = 0, bottom = 0] = this.path.computeTightBounds();
    return { left, top, right, bottom };
  }

  /** Path data without overlaps, so that the even-odd rule leaves out the holes. */
  data(): string {
    return pathData(this.simplified().path.toCmds());
  }

  /** Removes overlaps, which a union with an empty shape does. */
  private simplified(): Shape {
    return this.combined(kit.PathOp.Union, [NOTHING]);
  }

  private combined(operation: PathOp, others: Shape[]): Shape {
    return others.reduce<Shape>((result, other) => {
      const path = kit.Path.MakeFromOp(result.path, other.path, operation);
      if (!path) {
        throw new Error('The shapes could not be combined.');
      }
      return new Shape(path);
    }, this);
  }

  private transformed(matrix: number[]): Shape {
    const builder = new kit.PathBuilder();
    builder.addPath(this.path, matrix);
    const path = builder.detachAndDelete();
    path.setFillType(this.path.getFillType());
    return new Shape(path);
  }
}

const NOTHING = Shape.of('');

/** A filled outline. */
export const area = (data: string) => Shape.of(data);

/** A line drawing with round ends. */
export const line = (data: string, width = LINE) => Shape.of(data).stroked(width);

/** A line drawing with straight ends and sharp corners. */
export const sharpLine = (data: string, width = LINE) =>
  Shape.of(data).stroked(width, kit.StrokeCap.Butt, kit.StrokeJoin.Miter);

export const disc = (x: number, y: number, radius: number) =>
  area(
    `M${x - radius} ${y}a${radius} ${radius} 0 1 1 ${2 * radius} 0a${radius} ${radius} 0 1 1 ${-2 * radius} 0z`,
  );

export const ring = (x: number, y: number, outer: number, inner = outer - LINE) =>
  disc(x, y, outer).minus(disc(x, y, inner));

/** A rectangle from corner to corner with rounded corners. */
export const box = (left: number, top: number, right: number, bottom: number, radius = 0) => {
  const r = Math.min(radius, (right - left) / 2, (bottom - top) / 2);
  const corner = (dx: number, dy: number) => (r ? `a${r} ${r} 0 0 1 ${dx} ${dy}` : '');
  return area(
    `M${left + r} ${top}H${right - r}${corner(r, r)}V${bottom - r}${corner(-r, r)}H${left + r}${corner(-r, -r)}V${top + r}${corner(r, -r)}z`,
  );
};

export const frame = (left: number, top: number, right: number, bottom: number, radius = 0, width = LINE) =>
  box(left, top, right, bottom, radius).minus(
    box(left + width, top + width, right - width, bottom - width, Math.max(0, radius - width)),
  );
