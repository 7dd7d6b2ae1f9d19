import type { EmojiPack, OrgEmojiPack } from '@common/protocol/emoji-records';

import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints } from '../core/endpoints';
import { found } from '../core/http-error';
import { dataUrlOf } from '../core/picture';
import { ANSWERS, PLANTS } from './pack-drawings';

interface Pack extends Pick<EmojiPack, 'id' | 'name' | 'description'> {
  /** The pictures as SVG, by the name of the emoji. */
  readonly pictures: Readonly<Record<string, string>>;
}

/** The packs that every org may switch on. */
const PACKS: readonly Pack[] = [
  {
    id: 'short-answers',
    name: 'Short answers',
    description: 'Says in one picture what would take a message.',
    pictures: ANSWERS,
  },
  {
    id: 'office-plants',
    name: 'Office plants',
    description: 'For everybody who waters them, and for those who forget.',
    pictures: PLANTS,
  },
];

const addressOf = (svg: string) => dataUrlOf({ type: 'image/svg+xml', content: Buffer.from(svg) });

const ADDRESSES: ReadonlySet<string> = new Set(
  PACKS.flatMap(({ pictures }) => Object.values(pictures).map(addressOf)),
);

/** Whether this is the data URL of an emoji of any pack. */
export const isPackPicture = (address: string): boolean => ADDRESSES.has(address);

/** The packs of emoji for all orgs. */
export function packCatalogRoutes(on: Endpoints): void {
  on.get('/emojis/packs', () =>
    PACKS.map(({ id, name, description, pictures }): EmojiPack => {
      const emojis = Object.keys(pictures).map((emoji) => ({ name: emoji }));
      return { id, name, description, emojiCount: emojis.length, emojis };
    }),
  );
  on.get('/emojis/packs/:packId/thumbnail', (call) => picture(call, Object.values(packIn(call).pictures)[0]));
  on.get('/emojis/packs/:packId/emojis/:name/image', (call) =>
    picture(call, packIn(call).pictures[call.params.name]),
  );
}

/** The packs that an org has switched on. */
export function orgPackRoutes(on: Endpoints): void {
  on.get('/emojis', ({ context, caller }) =>
    packsOf(context, caller.orgId).map(({ id, pictures }) => ({
      id,
      emojis: Object.keys(pictures).map((name) => ({ name })),
    })),
  );
  on.get('/emojis/packs', ({ context, caller }) => enabledPacks(context, caller.orgId));
  on.put('/emojis/packs/:packId', (call) => {
    const { context, caller, publish } = call;
    requirePermission(context, caller, 'halvio.organization|update');
    context.db.run(
      'INSERT OR IGNORE INTO org_emoji_packs (org_id, pack_id, enabled_at, enabled_by) VALUES (?, ?, ?, ?)',
      caller.orgId,
      packIn(call).id,
      new Date().toISOString(),
      caller.userId,
    );
    publish({ orgId: caller.orgId }, { type: 'OrgEmojiPackEnabled' });
  });
  on.delete('/emojis/packs/:packId', (call) => {
    const { context, caller, publish } = call;
    requirePermission(context, caller, 'halvio.organization|update');
    context.db.run(
      'DELETE FROM org_emoji_packs WHERE org_id = ? AND pack_id = ?',
      caller.orgId,
      packIn(call).id,
    );
    publish({ orgId: caller.orgId }, { type: 'OrgEmojiPackDisabled' });
  });
}

/** The emoji that an org has from packs, with their pictures as data URLs. */
export const packEmojisOf = (context: ServiceContext, orgId: string) =>
  packsOf(context, orgId).flatMap(({ name: pack, pictures }) =>
    Object.entries(pictures).map(([name, svg]) => ({
      name,
      keywords: pack.toLowerCase().split(' '),
      imageData: addressOf(svg),
    })),
  );

function enabledPacks({ db }: ServiceContext, orgId: string): OrgEmojiPack[] {
  return db
    .all<{ pack_id: string; enabled_at: string; enabled_by: string }>(
      'SELECT * FROM org_emoji_packs WHERE org_id = ? ORDER BY enabled_at',
      orgId,
    )
    .map(({ pack_id, enabled_at, enabled_by }) => ({
      packId: pack_id,
      packName: PACKS.find(({ id }) => id === pack_id)?.name ?? '',
      thumbnailUrl: '',
      enabledAt: enabled_at,
      enabledByUserId: enabled_by,
    }));
}

function packsOf(context: ServiceContext, orgId: string): Pack[] {
  const ids = enabledPacks(context, orgId).map(({ packId }) => packId);
  return PACKS.filter(({ id }) => ids.includes(id));
}

const packIn = ({ params }: Call<'packId'>): Pack =>
  found(
    PACKS.find(({ id }) => id === params.packId),
    'There is no such pack.',
  );

function picture({ reply }: Call, svg: string | undefined): string {
  reply.type('image/svg+xml');
  return found(svg, 'There is no such emoji.');
}
