import { folderKey } from '../tree/folder-tree';
import { LibraryDropTarget } from './library-moves';

/** One folder of the trail. The root has no id. */
export interface Crumb {
  readonly id: string | null;
  readonly name: string;
}

export interface CrumbWidths {
  readonly crumbs: readonly number[];
  /** The width of the button that stands for the folded crumbs. */
  readonly more: number;
  /** The width of the sign between two crumbs, with the gaps around it. */
  readonly separator: number;
}

/**
 * The number of crumbs after the first that have to be folded, so that the trail fits. The first and the last always
 * stay.
 */
export function foldedCount({ crumbs, more, separator }: CrumbWidths, available: number): number {
  const most = Math.max(0, crumbs.length - 2);
  const widthWith = (folded: number) => {
    const parts = [...crumbs.slice(0, 1), ...(folded ? [more] : []), ...crumbs.slice(folded + 1)];
    return parts.reduce((sum, width) => sum + width, 0) + (parts.length - 1) * separator;
  };
  let folded = 0;
  while (folded < most && widthWith(folded) > available) {
    folded++;
  }
  return folded;
}

export const crumbTarget = (trail: readonly Crumb[], index: number): LibraryDropTarget => {
  const id = trail[index]?.id ?? null;
  return {
    key: `crumb:${folderKey(id)}`,
    id,
    depth: index,
    path: trail.slice(1, index + 1).flatMap(({ id, name }) => (id === null ? [] : [{ id, name }])),
  };
};
