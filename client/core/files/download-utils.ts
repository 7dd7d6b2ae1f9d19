/** Saves files that the client itself has made. */
export class DownloadUtils {
  static downloadTextFile(fileName: string, text: string, type = 'text/plain;charset=utf-8'): void {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(new Blob([text], { type }));
    link.download = fileName;
    document.body.append(link);
    link.click();
    link.remove();
    URL.revokeObjectURL(link.href);
  }
}
