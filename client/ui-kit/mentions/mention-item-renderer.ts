import { initialOf } from '@client/core/utils/initial-of';

import type { Icon } from '../icons/icon';
import type { MentionMatch } from './mention-match';

/** Builds the elements of mentions for places that Angular doesn't draw: editors and their popups. */
export class MentionItemRenderer {
  static renderMentionItem(this: void, match: MentionMatch, showAvatar = true): HTMLElement {
    const root = element('div', 'halvio-quill-mention-content', match.additionalClass);
    const text = element('div', 'halvio-quill-mention-text');
    text.append(nameOf(match));
    if (match.secondaryValue) {
      const second = element('p', 'halvio-quill-mention-second-line extra-small secondary medium');
      second.textContent = match.secondaryValue;
      text.append(second);
    }
    if (showAvatar) {
      root.append(avatarOf(match));
    }
    root.append(text);
    return root;
  }
}

function avatarOf(match: MentionMatch): HTMLElement {
  const { avatarUrl, svgIcon, avatarColor } = match;
  const hasStatus = match.statusSvg ? 'show-status' : '';
  if (svgIcon && !avatarUrl) {
    const colour = match.svgIconClass ?? (avatarColor === undefined ? '' : `color-preset-${avatarColor}`);
    const box = element(
      'div',
      'halvio-quill-mention-icon-box pad-050 border-radius-075 border-muted surface-muted svg-icon',
      colour,
      hasStatus,
    );
    box.append(drawing(svgIcon));
    return box;
  }

  const initial = initialOf(match.avatarName ?? match.value ?? '').toUpperCase();
  const shape = match.avatarShape === 'squircle' ? 'squircle' : '';
  const container = element('div', 'halvio-quill-mention-avatar-container', shape);
  // Hidden from screen readers, since the name stands beside it.
  container.ariaHidden = 'true';
  const disc = element('div', 'halvio-quill-mention-avatar', `scheme-${avatarColor}`, shape, hasStatus);
  const letter = element('span', 'initials-background');
  letter.textContent = initial;
  disc.append(letter);
  if (avatarUrl) {
    const image = element('img', 'halvio-quill-mention-avatar', shape, hasStatus);
    image.src = avatarUrl;
    image.alt = initial;
    image.addEventListener('error', () => image.replaceWith(disc));
    container.append(image);
  } else {
    container.append(disc);
  }
  return container;
}

function nameOf(match: MentionMatch): HTMLElement {
  const name = element('p', 'halvio-quill-mention-name');
  name.append(match.listItemDisplay ?? match.value ?? '');
  if (match.listItemDescription) {
    name.classList.add('halvio-quill-mention-name-with-description');
    const description = element('span', 'halvio-quill-mention-description');
    description.textContent = match.listItemDescription;
    name.append(description);
  }
  if (match.isApp) {
    const badge = element('span', 'vyn-badge vyn-app-badge');
    badge.textContent = 'APP';
    name.append(badge);
  }
  if (match.statusSvg) {
    const status = drawing(match.statusSvg);
    status.classList.add('halvio-quill-mention-item-status');
    if (match.isConnectedUser) {
      status.classList.add('connected-user-icon');
    } else if (match.isGuestUser) {
      status.classList.add('guest-icon');
    }
    name.append(status);
  }
  return name;
}

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  ...classes: (string | undefined)[]
): HTMLElementTagNameMap[Tag] {
  const created = document.createElement(tag);
  created.className = classes.filter(Boolean).join(' ');
  return created;
}

/** Parses an icon. Only the markup of the icon set has this type, so it is safe to put into the page. */
function drawing(icon: Icon): Element {
  const parsed = new DOMParser().parseFromString(icon, 'image/svg+xml').documentElement;
  const svg = document.importNode(parsed, true);
  svg.setAttribute('aria-hidden', 'true');
  svg.removeAttribute('title');
  return svg;
}
