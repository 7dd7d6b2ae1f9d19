/** Object URLs of pictures in full size: each is fetched once, and revoked when its picture has gone. */
export class PictureUrls {
  private readonly urls = new Map<string, Promise<string>>();

  get(id: string, fetchUrl: () => Promise<string>): Promise<string> {
    const known = this.urls.get(id);
    if (known) {
      return known;
    }
    const url = fetchUrl();
    this.urls.set(id, url);
    url.catch(() => this.urls.get(id) === url && this.urls.delete(id));
    return url;
  }

  drop(id: string): void {
    this.urls.get(id)?.then(
      (url) => URL.revokeObjectURL(url),
      () => undefined,
    );
    this.urls.delete(id);
  }

  clear(): void {
    [...this.urls.keys()].forEach((id) => this.drop(id));
  }
}
