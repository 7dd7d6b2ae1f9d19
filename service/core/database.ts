import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, SQLInputValue } from 'node:sqlite';

import { isNamed } from '@common/search/named';

/**
 * One step of the schema. Steps run once, in the order of the list, so an existing one must never be changed.
 */
export interface Migration {
  readonly name: string;
  readonly sql?: string;
  /** A step for what SQL can't do. */
  readonly run?: (db: Database) => void;
}

/**
 * Prepares a text for comparisons in any script, also in SQL statements: SQLite's own `lower` only knows A to
 * Z.
 */
export const fold = (text: string): string => text.normalize().toLowerCase();

/** A thin layer over SQLite. Values are always bound, and each statement is prepared only once. */
export class Database {
  private readonly sqlite: DatabaseSync;
  private readonly statements = new Map<string, ReturnType<DatabaseSync['prepare']>>();
  private depth = 0;
  private readonly onRollback: (() => void)[] = [];
  private kept?: { readonly changes: number; readonly content: Uint8Array };

  /** `folder` keeps the data between starts; without one it lives in memory. */
  constructor(folder?: string) {
    if (folder) {
      mkdirSync(folder, { recursive: true });
      // Whoever can read the data can read all messages and sign in as anybody.
      chmodSync(folder, 0o700);
    }
    this.sqlite = new DatabaseSync(folder ? join(folder, 'halvio.sqlite') : ':memory:');
    // The lock keeps a second service from the folder. It ends with the process, however that ends.
    this.sqlite.exec(
      `PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;
       PRAGMA foreign_keys = ON;`,
    );
    // The usual 2 MB don't even hold the members of a big channel, and each message there looks for its readers.
    this.sqlite.exec('PRAGMA cache_size = -65536');
    this.sqlite.function('fold', { deterministic: true }, (text) => fold(String(text)));
    this.sqlite.function('is_named', { deterministic: true }, (name, search) =>
      Number(isNamed(String(name), String(search))),
    );
  }

  /** Lets statements ask what only the service knows. */
  define(name: string, isTrue: (value: string) => boolean): void {
    this.sqlite.function(name, (value) => Number(value !== null && isTrue(String(value))));
  }

  migrate(migrations: readonly Migration[]): void {
    this.sqlite.exec('CREATE TABLE IF NOT EXISTS migrations (name TEXT PRIMARY KEY)');
    const done = new Set(this.all<{ name: string }>('SELECT name FROM migrations').map(({ name }) => name));
    for (const { name, sql = '', run } of migrations.filter((migration) => !done.has(migration.name))) {
      this.transaction(() => {
        this.sqlite.exec(sql);
        run?.(this);
        this.run('INSERT INTO migrations (name) VALUES (?)', name);
      });
    }
  }

  /** Replaces the whole content by that of another database. */
  copyFrom(other: Database): void {
    this.statements.clear();
    this.sqlite.deserialize(other.content());
  }

  get<T>(sql: string, ...values: SQLInputValue[]): T | undefined {
    return this.prepared(sql).get(...values) as T | undefined;
  }

  all<T>(sql: string, ...values: SQLInputValue[]): T[] {
    return this.prepared(sql).all(...values) as T[];
  }

  /**
   * Calls `react` for each row that comes, goes or changes in one of these columns, with what `key` names of it if the
   * table has that. It is called without a key as well when changes are taken back.
   */
  follow(
    name: string,
    tables: Readonly<Record<string, { readonly columns: string; readonly key?: string }>>,
    react: (key?: string) => void,
  ): void {
    this.sqlite.function(name, (key) => {
      react(key === null ? undefined : String(key));
      return null;
    });
    for (const [table, { columns, key }] of Object.entries(tables)) {
      for (const [deed, row] of [
        ['INSERT', 'NEW'],
        ['DELETE', 'OLD'],
        [`UPDATE OF ${columns}`, 'NEW'],
      ] as const) {
        this.sqlite.exec(
          `CREATE TEMP TRIGGER ${name}_${table}_${deed.slice(0, 6)} AFTER ${deed} ON ${table}
           BEGIN SELECT ${name}(${key ? `${row}.${key}` : 'NULL'}); END`,
        );
      }
    }
    this.onRollback.push(react);
  }

  /** Returns how many rows changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return Number(this.prepared(sql).run(...values).changes);
  }

  /** Runs the work completely or not at all. Inside another transaction it becomes a part of that one. */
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
      // On a full disk SQLite has done so already.
      if (this.sqlite.isTransaction) {
        this.sqlite.exec('ROLLBACK');
      }
      this.onRollback.forEach((react) => react());
      throw error;
    } finally {
      this.depth--;
    }
  }

  close(): void {
    this.sqlite.close();
  }

  /** Kept until the next change, because tests take hundreds of copies of the same data. */
  private content(): Uint8Array {
    const { changes = 0 } = this.get<{ changes: number }>('SELECT total_changes() AS changes') ?? {};
    if (this.kept?.changes !== changes) {
      this.kept = { changes, content: this.sqlite.serialize() };
    }
    return this.kept.content;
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
