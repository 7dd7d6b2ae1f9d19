import type { CallReaction, CallRequest, CallSignal, CallTrack } from '@common/calls/call-relay';

import {
  isCount,
  isLongText,
  isObject,
  isOneOf,
  isText,
  orNull,
  readFields,
  requiredField,
} from '../../core/fields';
import { dataUrlOf, readSmallPicture } from '../../core/picture';
import { isPackPicture } from '../../orgs/emoji-packs';

type Type = CallRequest['type'];
type Content<T extends Type> = Omit<Extract<CallRequest, { type: T }>, 'type'>;

const isTrack = isOneOf('audio', 'video', 'screenShare');
const isTrackList = (value: unknown): value is readonly CallTrack[] =>
  Array.isArray(value) && value.length <= 3 && value.every(isTrack);

const CONTENT: { readonly [T in Type]: (message: unknown) => Content<T> } = {
  tracks: (message) => ({ tracks: requiredField(message, 'tracks', isTrackList) }),
  signal: (message) => ({
    to: requiredField(message, 'to', isText),
    signal: toSignal(requiredField(message, 'signal', isObject)),
  }),
  'server-round': (message) => ({ round: requiredField(message, 'round', isCount) }),
  'server-signal': (message) => {
    const { description, candidate } = toSignal(requiredField(message, 'signal', isObject));
    return {
      round: requiredField(message, 'round', isCount),
      connection: requiredField(message, 'connection', isOneOf('sending', 'receiving')),
      signal: { ...(description && { description }), ...(candidate && { candidate }) },
    };
  },
  reaction: (message) => ({ reaction: toReaction(requiredField(message, 'reaction', isObject)) }),
  mute: (message) => ({ userId: requiredField(message, 'userId', isText) }),
  leave: () => ({}),
  ping: () => ({}),
};

const isType = (value: unknown): value is Type => isText(value) && Object.hasOwn(CONTENT, value);

/** What a browser asks for, with only the fields that the others expect; nothing if it can't be read. */
export function readCallRequest(text: string): CallRequest | undefined {
  try {
    const message: unknown = JSON.parse(text);
    const type = requiredField(message, 'type', isType);
    return { type, ...CONTENT[type](message) } as CallRequest;
  } catch {
    return undefined;
  }
}

function toSignal(signal: object): CallSignal {
  const { description, candidate, wish } = readFields(signal, {
    description: isObject,
    candidate: isObject,
    wish: isObject,
  });
  return {
    ...(description && {
      description: {
        type: requiredField(description, 'type', isOneOf('offer', 'answer', 'rollback', 'pranswer')),
        ...readFields(description, { sdp: isLongText }),
      },
    }),
    ...(candidate && {
      candidate: readFields(candidate, {
        candidate: isText,
        sdpMid: orNull(isText),
        sdpMLineIndex: orNull(isCount),
        usernameFragment: orNull(isText),
      }),
    }),
    ...(wish && {
      wish: {
        track: requiredField(wish, 'track', isOneOf('video', 'screenShare')),
        width: requiredField(wish, 'width', isCount),
        height: requiredField(wish, 'height', isCount),
      },
    }),
  };
}

function toReaction(reaction: object): CallReaction {
  const { custom, ...fields } = readFields(reaction, { emoji_code: isText, custom: isObject });
  return {
    type: requiredField(reaction, 'type', isOneOf('emoji', 'raise-hand', 'lower-hand')),
    ...fields,
    ...(custom && { custom: { ...readFields(custom, { reaction_id: isText }), ...pictureOf(custom) } }),
  };
}

/**
 * The picture, if every browser can draw it with little memory. Its address is written anew, since browsers could read
 * another picture in it than the service does.
 */
function pictureOf(custom: object): Pick<NonNullable<CallReaction['custom']>, 'image_url'> {
  const { image_url = '' } = readFields(custom, { image_url: isLongText });
  if (isPackPicture(image_url)) {
    return { image_url };
  }
  try {
    return { image_url: dataUrlOf(readSmallPicture(image_url)) };
  } catch {
    return {};
  }
}
