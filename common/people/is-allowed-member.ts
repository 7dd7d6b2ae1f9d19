type Ids = readonly string[] | null;

/** Whether a person is on a list of people and groups, directly or through one of their groups. */
export function isAllowedMember(
  userId: string | undefined,
  userGroupIds: ReadonlySet<string>,
  allowedUserIds?: Ids,
  allowedGroupIds?: Ids,
): boolean {
  return Boolean(
    (userId && allowedUserIds?.includes(userId)) || allowedGroupIds?.some((id) => userGroupIds.has(id)),
  );
}
