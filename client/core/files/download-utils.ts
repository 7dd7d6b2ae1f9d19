/** How long the URL of a saved file stays valid. By then every browser has started to save it. */
const KEEP_MS = 60_000;

/** Saves files that are in the page's memory. */
export class DownloadUtils {
  static downloadTextFile(fileName: string, text: string, type = 'text/plain;charset=utf-8'): void {
    DownloadUtils.downloadFile(fileName, new Blob([text], { type }));
  }

  static downloadFile(fileName: string, content: Blob): void {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(content);
    link.download = fileName;
    // The link isn't added to the page: there its click would count as one beside an open panel and close it.
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), KEEP_MS);
  }
}
