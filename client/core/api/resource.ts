import type { HttpContext } from '@angular/common/http';

/** The records below one path; new ones are described by `New`. */
export interface Resource<Entity extends object, New extends object> {
  get(context?: HttpContext): Promise<Entity[]>;
  getById(id: string): Promise<Entity>;
  /** Answers with the new record's id. */
  post(body: New): Promise<string | undefined>;
  patch(id: string, change: Partial<Entity>): Promise<unknown>;
  delete(id: string): Promise<unknown>;
}
