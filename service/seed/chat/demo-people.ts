import type { User } from '@common/protocol/people-records';

/** The people of a demo org, by the first names that the scripts use. */
export class DemoPeople {
  private readonly users: ReadonlyMap<string, User>;

  constructor(users: readonly User[]) {
    this.users = new Map(users.map((user) => [plainLetters(user.firstName), user]));
  }

  find(name: string): User | undefined {
    return this.users.get(name);
  }

  called(name: string): User {
    const user = this.find(name);
    if (!user) {
      throw new Error(`The demo has nobody called ${name}.`);
    }
    return user;
  }
}

function plainLetters(name = ''): string {
  return name
    .normalize('NFD')
    .replace(/[^a-z]/gi, '')
    .toLowerCase();
}
