/** Document titles of the conversation's pages. */
export class PageTitleUtils {
  static nameChannelPage(channel: string): string {
    return channel;
  }

  static nameThreadPage(channel: string, thread: string): string {
    return `${channel} | ${thread}`;
  }

  static nameMembersPage(channel: string): string {
    return `${channel} | Members`;
  }

  static nameThreadsPage(channel: string): string {
    return `${channel} | Threads`;
  }

  static nameThreadCreatePage(channel: string): string {
    return `${channel} | Create Thread`;
  }
}
