/** What an aside should do in a container of some width. */
export interface ContainerFit {
  readonly shouldFloat: boolean;
  readonly shouldCollapse: boolean;
}

/** What an aside does at this width. A floating one takes no room, so it needn't collapse. */
export function fitIn(containerWidth: number, floatAt: number, autoCollapse: number): ContainerFit {
  const shouldFloat = containerWidth < floatAt;
  return { shouldFloat, shouldCollapse: !shouldFloat && containerWidth < autoCollapse };
}

/** How far each side of the container is from that side of the window. */
export interface ContainerOffsets {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

export const NO_OFFSETS: ContainerOffsets = { left: 0, right: 0, top: 0, bottom: 0 };

export function offsetsOf(container: HTMLElement, window: Window): ContainerOffsets {
  const { left, top, bottom } = container.getBoundingClientRect();
  return {
    left,
    right: window.innerWidth - (left + container.clientWidth),
    top,
    bottom: window.innerHeight - bottom,
  };
}
