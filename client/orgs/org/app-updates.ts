/*
 * Applies one socket message about an app to the collection and returns the result, without
 * reading or storing anything itself. The time comes from the caller, so the same arguments give
 * the same answer. Creation builds a record, updates and photos rework the one that is held, and
 * deletion takes it out.
 */
import { CollectionState, withMerged, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { IntegrationMessage, IntegrationSocketMessage } from '@common/protocol/integration-records';
import { Integration } from '@common/protocol/org-records';

type Apps = CollectionState<Integration>;

/** The apps after an event of the service; the same collection if it concerns none of them. */
export function withAppEvent(apps: Apps, message: IntegrationSocketMessage, now: string): Apps {
  switch (message.type) {
    case 'IntegrationCreated':
      // An app that the org has made itself isn't complete in the event, so it has to be read.
      return message.catalogEntryId ? withMerged(apps, [newApp(message, now)]) : apps;
    case 'IntegrationUpdated':
      return withReplaced(apps, message.integrationId, (app) => withUpdate(app, message, now));
    case 'IntegrationDeleted':
      return withoutIds(apps, [message.integrationId]);
    case 'IntegrationBotUserPhotoUpdated':
      return withPhoto(apps, message.integrationId, message.photoUrl, now);
    case 'IntegrationBotUserPhotoDeleted':
      return withPhoto(apps, message.integrationId, undefined, now);
    default:
      return apps;
  }
}

/**
 * The message is mapped field by field, since its id and type go by other names there. Both times
 * are the caller's now.
 */
function newApp(message: IntegrationMessage<'IntegrationCreated'>, now: string): Integration {
  const { name, icon, status, configuration, catalogEntryId, slashCommands } = message;
  return {
    id: message.integrationId,
    type: message.integrationType,
    name,
    icon,
    status,
    configuration,
    catalogEntryId,
    slashCommands,
    createdAt: now,
    updatedAt: now,
  };
}

/**
 * A field that is absent or null in the message keeps its old value, so an update can't clear one
 * that way. An empty list of slash commands does replace the old list.
 */
function withUpdate(
  app: Integration,
  message: IntegrationMessage<'IntegrationUpdated'>,
  now: string,
): Integration {
  // The bot is merged field by field too. Its photo is set after the spread, because an undefined
  // photoUrl in the message would otherwise wipe the one held. Removing a photo is left to
  // withPhoto.
  const { botUser } = message;
  return {
    ...app,
    name: message.name ?? app.name,
    icon: message.icon ?? app.icon,
    type: message.integrationType ?? app.type,
    status: message.status ?? app.status,
    configuration: message.configuration ?? app.configuration,
    slashCommands: message.slashCommands ?? app.slashCommands,
    botUser: botUser
      ? { ...app.botUser, ...botUser, photoUrl: botUser.photoUrl ?? app.botUser?.photoUrl }
      : app.botUser,
    updatedAt: now,
  };
}

/**
 * Passing undefined removes the photo. An app without a bot comes back as the same object, with
 * its updatedAt unchanged.
 */
const withPhoto = (apps: Apps, id: string, photoUrl: string | undefined, now: string): Apps =>
  withReplaced(apps, id, (app) =>
    app.botUser ? { ...app, botUser: { ...app.botUser, photoUrl }, updatedAt: now } : app,
  );
