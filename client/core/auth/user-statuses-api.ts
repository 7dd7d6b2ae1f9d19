/*
 * Maps each operation on a user's statuses to one REST request through the verbs inherited from
 * `AdminApi`, keeping no state and catching no failure, so that `UserStatuses` can show a choice
 * early and take it back.
 */
import { Service } from '@angular/core';

import { RecentStatus, UserStatus } from '@common/protocol/people-records';

import { AdminApi } from '../api/admin-api';
import { path } from '../api/path';

/**
 * Leaves out the id, which the service gives, and the user id, which goes into the path.
 */
export type NewUserStatus = Partial<Omit<UserStatus, 'id' | 'userId'>>;

/** The REST client of what people say about where they are. */
@Service()
export class UserStatusesApi extends AdminApi {
  /**
   * The answer is untyped, so `UserStatuses` learns the new id by reading the current status
   * afterwards.
   */
  setUserStatus(userId: string, status: NewUserStatus): Promise<unknown> {
    return this.post(path`v1/orgs/[org]/users/${userId}/statuses`, status);
  }

  updateUserStatus(userId: string, statusId: string, changes: NewUserStatus): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`, changes);
  }

  clearUserStatus(userId: string, statusId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`);
  }

  /**
   * `UserStatuses` turns a null answer into undefined, its value for no status.
   */
  getCurrentStatus(userId: string): Promise<UserStatus | null> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/current`);
  }

  getUserStatus(userId: string, statusId: string): Promise<UserStatus> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/${statusId}`);
  }

  getRecentStatuses(userId: string): Promise<RecentStatus[]> {
    return this.get(path`v1/orgs/[org]/users/${userId}/statuses/recent`);
  }

  /**
   * `UserStatuses` passes the entry's `userStatusId` here.
   */
  deleteRecentStatus(userId: string, recentStatusId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/users/${userId}/statuses/recent/${recentStatusId}`);
  }
}
