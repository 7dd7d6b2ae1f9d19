import { Database } from '../core/database';

interface MemberAccount {
  readonly id: string;
  readonly passwordHash: string | null;
}

/**
 * The account of an e-mail address in an org, which is given by the vendor's id. There is none before the person has
 * registered.
 */
export const findMember = (db: Database, email: string, organizationId: string): MemberAccount | undefined =>
  db.get<MemberAccount>(
    `SELECT users.id, password_hash AS passwordHash
     FROM users JOIN persons ON persons.id = person_id JOIN orgs ON orgs.id = org_id
     WHERE email = ? AND stytch_id = ? AND home_user_id IS NULL AND removed_at IS NULL
       AND users.is_registered`,
    email,
    organizationId,
  );
