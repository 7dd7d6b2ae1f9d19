import { Box, Point, isInside } from '../geometry';

const TOLERANCE = 24;

/**
 * Whether the pointer is on its way from `anchor`, where it left the parent item, to the submenu:
 * close to it, or within the triangle between the anchor and the submenu's near edge.
 */
export function isAimingAt(submenu: Box | undefined, pointer: Point | undefined, anchor?: Point): boolean {
  if (!submenu || !pointer) {
    return false;
  }
  if (isInside(pointer, submenu, TOLERANCE)) {
    return true;
  }
  if (!anchor) {
    return false;
  }

  const left = submenu.left - TOLERANCE;
  const right = submenu.right + TOLERANCE;
  if (anchor.x >= left && anchor.x <= right) {
    return false;
  }
  const x = anchor.x < left ? left : right;
  const top = { x, y: submenu.top - TOLERANCE };
  const bottom = { x, y: submenu.bottom + TOLERANCE };
  const sides = [side(pointer, anchor, top), side(pointer, top, bottom), side(pointer, bottom, anchor)];
  return !(sides.some((value) => value < 0) && sides.some((value) => value > 0));
}

/** Tells by its sign on which side of the line from `to` to `from` the point lies. */
function side(point: Point, from: Point, to: Point): number {
  return (point.x - to.x) * (from.y - to.y) - (from.x - to.x) * (point.y - to.y);
}
