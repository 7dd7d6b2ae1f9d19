import { isTransientFailure } from '../http/http-errors';
import { AsSender } from '../http/senders';

/** Time for a second and third attempt, while whoever has made it waits to hear whether it is there. */
const PATIENCE_MS = 5000;

/** Something new that a person makes. */
export interface Creation<Entity, Id> {
  /** Resolves to the new id. */
  readonly post: () => Promise<Id>;
  /** The records of this kind that the store holds, or held before the first try. */
  readonly known: readonly { readonly id: string }[];
  readonly readAll: () => Promise<readonly Entity[]>;
  /** Whether a record that wasn't known before is the new one. */
  readonly isMeant: (record: Entity) => boolean;
  /** An earlier try may have worked without anybody having learned of it. */
  readonly isTriedAgain?: boolean;
}

/**
 * Creates a record and resolves to its id. If the answer is lost, it looks for the new record: whoever tried again
 * would have it twice.
 */
export async function createOnce<Entity extends { readonly id: string }, Id>(
  asSender: AsSender,
  { post, known, readAll, isMeant, isTriedAgain }: Creation<Entity, Id>,
): Promise<Id | string> {
  const before = new Set(known.map(({ id }) => id));
  const findMade = async () => {
    const all = await inTime(asSender(readAll)).catch(() => []);
    return all.find((record) => !before.has(record.id) && isMeant(record))?.id;
  };
  const earlier = isTriedAgain ? await findMade() : undefined;
  if (earlier) {
    return earlier;
  }
  try {
    return await asSender(post);
  } catch (error) {
    const made = isTransientFailure(error) ? await findMade() : undefined;
    if (made) {
      return made;
    }
    throw error;
  }
}

function inTime<Entity>(records: Promise<readonly Entity[]>): Promise<readonly Entity[]> {
  const none = new Promise<readonly Entity[]>((resolve) => setTimeout(() => resolve([]), PATIENCE_MS));
  return Promise.race([records, none]);
}
