const REFERENCES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => REFERENCES[character] ?? character);
}

/** Whether a link is allowed: only to the web, to a mailbox or to a place inside the client. */
export function isSafeAddress(url: string): boolean {
  return /^(https?:\/\/|mailto:|\/|#)/i.test(url);
}

export function linkStart(url: string): string {
  return `<a href="${escapeHtml(url)}" target="_blank" rel="noopener noreferrer">`;
}
