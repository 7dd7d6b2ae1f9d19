const SVG = 'http://www.w3.org/2000/svg';
const SPEECH_BUBBLE =
  'M21 11.5a8.4 8.4 0 0 1-.9 3.8 8.5 8.5 0 0 1-7.6 4.7 8.4 8.4 0 0 1-3.8-.9L3 21l1.9-5.7a8.4 8.4 0 0 1-.9-3.8 8.5 8.5 0 0 1 4.7-7.6 8.4 8.4 0 0 1 3.8-.9h.5a8.5 8.5 0 0 1 8 8z';

type Styles = Partial<Record<keyof CSSStyleDeclaration, string>>;

/**
 * Gives an element its look, and keeps off that which the site gives to all elements of its kind. Styles are set one by
 * one, which strict sites allow as well.
 */
export function dress(element: HTMLElement | SVGElement, styles: Styles): void {
  Object.assign(element.style, { all: 'revert', ...styles });
}

/** Adds an element to another one. */
export function add<Tag extends keyof HTMLElementTagNameMap>(
  parent: Element,
  tag: Tag,
  className: string,
  styles: Styles,
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  element.className = className;
  dress(element, styles);
  parent.append(element);
  return element;
}

const SHADOW = '0 4px 12px rgba(0, 0, 0, 0.15)';

/** The round button that opens the panel. */
export function addLauncherButton(parent: Element): HTMLButtonElement {
  const button = add(parent, 'button', 'halvio-launcher-button', {
    position: 'relative',
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'center',
    width: '56px',
    height: '56px',
    padding: '0',
    border: 'none',
    borderRadius: '50%',
    background: '#6366f1',
    color: 'white',
    cursor: 'pointer',
    boxShadow: SHADOW,
    transition: 'transform 0.2s, box-shadow 0.2s',
  });
  button.type = 'button';
  button.ariaLabel = 'Open Halvio Chat';
  const look = (transform: string, boxShadow: string) => () =>
    Object.assign(button.style, { transform, boxShadow });
  button.addEventListener('mouseenter', look('scale(1.05)', '0 6px 16px rgba(0, 0, 0, 0.2)'));
  button.addEventListener('mouseleave', look('scale(1)', SHADOW));

  const icon = document.createElementNS(SVG, 'svg');
  const shape = document.createElementNS(SVG, 'path');
  icon.setAttribute('viewBox', '0 0 24 24');
  shape.setAttribute('d', SPEECH_BUBBLE);
  dress(icon, { width: '24px', height: '24px' });
  Object.assign(shape.style, {
    fill: 'none',
    stroke: 'currentColor',
    strokeWidth: '2',
    strokeLinejoin: 'round',
  });
  icon.append(shape);
  button.append(icon);
  return button;
}

export const addBadge = (button: HTMLButtonElement): HTMLSpanElement =>
  add(button, 'span', 'halvio-unread-badge', {
    position: 'absolute',
    top: '-4px',
    right: '-4px',
    display: 'none',
    minWidth: '18px',
    padding: '2px 6px',
    borderRadius: '10px',
    boxSizing: 'border-box',
    color: 'white',
    font: 'bold 12px/1.2 sans-serif',
    textAlign: 'center',
  });

/** Shows mentions before messages. */
export function drawBadge(badge: HTMLSpanElement, messages: number, mentions: number): void {
  const count = mentions || messages;
  badge.textContent = count > 99 ? '99+' : String(count);
  badge.style.background = mentions ? '#ef4444' : '#6b7280';
  badge.style.display = count ? 'block' : 'none';
}
