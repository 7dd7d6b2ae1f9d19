import { uploadFile } from '../../service/chat/files/testing';
import type { RunningService } from '../../service/service';
import type { TestCaller } from '../../service/testing';
import { startChannel } from '../support/start-channel';

/** Creates a channel for Ann, Ben and the others given, in which somebody can post files. */
export async function startFileChannel(service: RunningService, otherUserIds: readonly string[] = []) {
  const channel = await startChannel(service, otherUserIds);
  const pathFor = ({ orgId }: TestCaller) => channel.messages.replace('[org]', orgId);
  /** Posts a message with files, given by their names, and returns the paths at which each can be deleted. */
  const share = async (person: TestCaller, text: string, files: Record<string, Uint8Array>) => {
    const fileIds: string[] = [];
    for (const [name, content] of Object.entries(files)) {
      const chatPath = `${service.url}/${pathFor(person).replace(/\/messages$/, '')}`;
      fileIds.push(await uploadFile(person, chatPath, name, content));
    }
    await channel.say(person, text, { fileIds });
    const message = await channel.newest();
    return fileIds.map((id) => `${channel.messages}/${message?.id}/attachments/${id}`);
  };
  return { ...channel, share };
}
