import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, SQLInputValue } from 'node:sqlite';

/** One step of the schema. Steps run once, in the order of the list, and never change afterwards. */
export interface Migration {
  readonly name: string;
  readonly sql: string;
}

/** For comparing texts in any script; SQLite's own `lower` knows only A to Z. In statements, too. */
export const fold = (text: string): string => text.normalize().toLowerCase();

/** SQLite with values always bound and statements prepared once. */
export class Database {
  private readonly sqlite: DatabaseSync;
  private readonly statements = new Map<string, ReturnType<DatabaseSync['prepare']>>();
  private depth = 0;

  /** `folder` keeps the data between starts; without one it lives in memory. */
  constructor(folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
    }
    this.sqlite = new DatabaseSync(folder ? join(folder, 'halvio.sqlite') : ':memory:');
    this.sqlite.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;');
    this.sqlite.function('fold', { deterministic: true }, (text) => fold(String(text)));
  }

  migrate(migrations: readonly Migration[]): void {
    this.sqlite.exec('CREATE TABLE IF NOT EXISTS migrations (name TEXT PRIMARY KEY)');
    const done = new Set(this.all<{ name: string }>('SELECT name FROM migrations').map(({ name }) => name));
    for (const { name, sql } of migrations.filter((migration) => !done.has(migration.name))) {
      this.transaction(() => {
        this.sqlite.exec(sql);
        this.run('INSERT INTO migrations (name) VALUES (?)', name);
      });
    }
  }

  /** Takes the place of all that it holds. */
  copyFrom(other: Database): void {
    this.statements.clear();
    this.sqlite.deserialize(other.sqlite.serialize());
  }

  get<T>(sql: string, ...values: SQLInputValue[]): T | undefined {
    return this.prepared(sql).get(...values) as T | undefined;
  }

  all<T>(sql: string, ...values: SQLInputValue[]): T[] {
    return this.prepared(sql).all(...values) as T[];
  }

  /** Returns how many rows changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return Number(this.prepared(sql).run(...values).changes);
  }

  /** All or nothing; a transaction inside another one joins it. */
  transaction<T>(work: () => T): T {
    if (this.depth > 0) {
      return work();
    }
    this.sqlite.exec('BEGIN IMMEDIATE');
    this.depth++;
    try {
      const result = work();
      this.sqlite.exec('COMMIT');
      return result;
    } catch (error) {
      this.sqlite.exec('ROLLBACK');
      throw error;
    } finally {
      this.depth--;
    }
  }

  close(): void {
    this.sqlite.close();
  }

  private prepared(sql: string) {
    let statement = this.statements.get(sql);
    if (!statement) {
      statement = this.sqlite.prepare(sql);
      this.statements.set(sql, statement);
    }
    return statement;
  }
}
