const siblings = (part: Element) =>
  [...(part.parentElement?.children ?? [])].filter((other) => other !== part) as HTMLElement[];

/** While a key press is dealt with, nothing else in `list` can take the focus than `place`, or what is in it. */
export function leaveReachable(place: Element, list: Element, allowInside: boolean): void {
  const others = allowInside ? [] : ([...place.children] as HTMLElement[]);
  for (let part: Element | null = place; part && part !== list; part = part.parentElement) {
    others.push(...siblings(part));
  }
  others.forEach((other) => (other.inert = true));
  const release = () => others.forEach((other) => (other.inert = false));
  // The next focus ends it, since another key may come before the timer; the timer does when no focus
  // follows.
  document.addEventListener('focusin', release, { once: true, capture: true });
  setTimeout(release);
}
