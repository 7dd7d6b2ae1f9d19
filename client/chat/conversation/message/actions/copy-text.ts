/** Copies what can be read in a message, with its format for those who take it. Nothing where there is no text. */
export async function copyText(message: HTMLElement): Promise<void> {
  const blocks = Array.from(message.querySelectorAll<HTMLElement>('.message-block-inner'));
  if (!blocks.length) {
    return;
  }
  const item = (type: string, text: string) => [type, new Blob([text], { type })] as const;
  await navigator.clipboard.write([
    new ClipboardItem(
      Object.fromEntries([
        item('text/html', blocks.map(({ innerHTML }) => innerHTML).join('')),
        item('text/plain', blocks.map(({ innerText }) => innerText).join('\n')),
      ]),
    ),
  ]);
}
