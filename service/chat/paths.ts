/** Clients address channels below their space and all other chats below the org or the person. */
export const chatPaths = <const Tail extends string>(tail: Tail) =>
  [
    `/spaces/:spaceId/channels/:chatId${tail}`,
    `/internalchats/:chatId${tail}`,
    `/user/internalchats/:chatId${tail}`,
  ] as const;
