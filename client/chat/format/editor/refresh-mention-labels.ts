import { Editor } from '@tiptap/core';

import { isBroadcast } from '@common/messages/mentions';
import { UsersMap } from '@common/messages/plain-text';

import { ChannelResolutions } from '../message-format.types';

/** Gives mentions the names that people and channels have now. That is no edit, and not to be undone. */
export function refreshMentionLabels(
  editor: Editor,
  usersMap: UsersMap,
  channelResolutions: ChannelResolutions,
): void {
  const { tr } = editor.state;
  tr.doc.descendants((node, position) => {
    const { id, label } = node.attrs;
    let name: string | undefined;
    if (node.type.name === 'mention' && !isBroadcast(id)) {
      name = usersMap.get(id)?.displayName;
    } else if (node.type.name === 'channelMention') {
      const channel = channelResolutions.get(id);
      name = channel?.status === 'resolved' ? channel.name : undefined;
    }
    if (name && name !== label) {
      tr.setNodeMarkup(position, undefined, { ...node.attrs, label: name });
    }
  });
  if (tr.docChanged) {
    editor.view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true));
  }
}
