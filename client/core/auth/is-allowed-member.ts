/** Whether a person is on a list of people and groups, by themselves or through one of their groups. */
export function isAllowedMember(
  userId: string | undefined,
  userGroupIds: ReadonlySet<string>,
  allowedUserIds: readonly string[] = [],
  allowedGroupIds: readonly string[] = [],
): boolean {
  return (
    (userId !== undefined && allowedUserIds.includes(userId)) ||
    allowedGroupIds.some((groupId) => userGroupIds.has(groupId))
  );
}
