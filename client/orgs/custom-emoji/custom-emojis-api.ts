import { HttpResponse } from '@angular/common/http';
import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { path } from '@client/core/api/path';
import {
  CustomEmojiRecord,
  EmojiPack,
  EmojiPackDefinition,
  NewCustomEmoji,
  OrgEmojiPack,
} from '@common/protocol/emoji-records';

/** The REST client of the org's own emoji and the packs that it can switch on. Images come as data URLs. */
@Service()
export class CustomEmojisApi extends AdminApi {
  /** A page of the org's emoji with their images; `X-Total-Count` says how many there are. */
  getOrgEmojiImages(top = 50, skip = 0): Promise<HttpResponse<CustomEmojiRecord[]>> {
    return this.getWithResponse('v1/orgs/[org]/emojis/custom/images', { params: { top, skip } });
  }

  getOrgEmojis(): Promise<EmojiPackDefinition[]> {
    return this.get('v1/orgs/[org]/emojis');
  }

  getCustomEmoji(id: string): Promise<CustomEmojiRecord> {
    return this.get(path`v1/orgs/[org]/emojis/custom/${id}`);
  }

  getCustomEmojiImage(id: string): Promise<string> {
    return this.getImageAsDataUrl(path`v1/orgs/[org]/emojis/custom/${id}/image`);
  }

  createCustomEmoji(emoji: NewCustomEmoji): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/emojis/custom', emoji, { returnLocationHeader: true });
  }

  updateCustomEmoji(id: string, changes: Partial<NewCustomEmoji>): Promise<unknown> {
    return this.patch(path`v1/orgs/[org]/emojis/custom/${id}`, changes);
  }

  deleteCustomEmoji(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/emojis/custom/${id}`);
  }

  getEmojiPacksCatalog(): Promise<EmojiPack[]> {
    return this.get('v1/emojis/packs');
  }

  getEmojiPackThumbnail(packId: string): Promise<string> {
    return this.getImageAsDataUrl(path`v1/emojis/packs/${packId}/thumbnail`);
  }

  getEmojiPackEmojiImage(packId: string, emojiName: string): Promise<string> {
    return this.getImageAsDataUrl(path`v1/emojis/packs/${packId}/emojis/${emojiName}/image`);
  }

  getOrgEmojiPacks(): Promise<OrgEmojiPack[]> {
    return this.get('v1/orgs/[org]/emojis/packs');
  }

  enableOrgEmojiPack(packId: string): Promise<unknown> {
    return this.put(path`v1/orgs/[org]/emojis/packs/${packId}`, {});
  }

  disableOrgEmojiPack(packId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/emojis/packs/${packId}`);
  }
}
