const SIZE_UNITS = ['bytes', 'KB', 'MB', 'GB', 'TB'];

/** Names, sizes and lists of files. */
export class FileUtils {
  static getDisplayName(files: readonly { readonly name: string }[]): string {
    const [first, ...more] = files;
    return more.length ? `${first?.name} and ${more.length} more` : (first?.name ?? '');
  }

  static mergeFileLists(a: FileList | null | undefined, b: FileList | null | undefined): FileList {
    return this.fromFileArray([...(a ?? []), ...(b ?? [])]);
  }

  static fromFileArray(files: readonly File[]): FileList {
    const transfer = new DataTransfer();
    files.forEach((file) => transfer.items.add(file));
    return transfer.files;
  }

  static formatFileSize(bytes: number): string {
    let value = bytes;
    let unit = 0;
    while (value >= 1024 && unit < SIZE_UNITS.length - 1) {
      value /= 1024;
      unit++;
    }
    return `${value.toFixed(value < 10 && unit > 0 ? 1 : 0)} ${SIZE_UNITS[unit]}`;
  }
}
