import type { CreatedIntegration, IntegrationInstallation } from '@common/protocol/integration-records';
import type { Integration } from '@common/protocol/org-records';

import { hasPermission, requirePermission } from '../accounts/rights';
import { Call, Endpoints } from '../core/endpoints';
import { isObject, isOneOf, isText, readFields, required } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { removeFromOrg } from '../people/administration';
import { removePicture, storeSentPicture } from '../people/pictures';
import { tellOfIntegration, withoutAddress } from './app-events';
import { appDescriptionIn, appNameIn, botUserIn, configurationIn, requireFreeCommands } from './app-fields';
import { addBotUser, changeBotUser, tellOfBotUser } from './bot-users';
import { catalogApp, catalogFor } from './catalog';
import { issueCredentials } from './credentials';
import { Installations } from './installations';
import { changeIntegration, insertIntegration, integrationOf, integrationsOf } from './integrations';

const APP = '/integrations/:id';

/** The apps of an org: those of the catalog and its own. */
export function integrationRoutes(on: Endpoints, installations: Installations): void {
  on.get('/integrations', (call) =>
    integrationsOf(call.context, call.caller.orgId).map((app) => seenBy(call, app)),
  );
  on.get('/integrations/catalog', ({ context, caller }) => {
    requirePermission(context, caller, 'halvio.integration_catalog|read');
    return catalogFor(context, caller.orgId);
  });
  on.get('/integrations/catalog/:entryId', ({ context, caller, params }) => {
    requirePermission(context, caller, 'halvio.integration_catalog|read');
    return found(catalogFor(context, caller.orgId).find(({ id }) => id === params.entryId));
  });
  on.get(APP, (call) => seenBy(call, appIn(call)));

  on.post('/integrations', (call) => {
    requirePermission(call.context, call.caller, 'halvio.integration|create');
    const { catalogEntryId } = readFields(call.body, { catalogEntryId: isText });
    return catalogEntryId ? addFromCatalog(call, installations, catalogEntryId) : addCustom(call);
  });
  on.put(APP, (call) => {
    requireManager(call);
    change(call, appIn(call));
  });
  on.delete(APP, (call) => {
    const { context, caller } = call;
    requirePermission(context, caller, 'halvio.integration|delete');
    const { id, catalogEntryId, botUser } = appIn(call);
    context.db.run('DELETE FROM integrations WHERE id = ?', id);
    if (botUser) {
      removeFromOrg(call, caller.orgId, [botUser.userId]);
    }
    call.publish({ orgId: caller.orgId }, { type: 'IntegrationDeleted', integrationId: id, catalogEntryId });
  });

  on.post(`${APP}/install`, (call) => {
    requireManager(call);
    const { id, type } = appIn(call);
    if (type !== 'OAuthApp') {
      throw badRequest('This app needs no installation.');
    }
    return { installUrl: installations.start(call, call.caller.orgId, id) };
  });

  on.post(`${APP}/token/regenerate`, (call) => {
    requireManager(call);
    const { id, type } = appIn(call);
    if (type !== 'Bot' && type !== 'IncomingWebhook') {
      throw badRequest('This app has no token.');
    }
    return issueCredentials(call.context, id, type === 'Bot');
  });

  on.post(`${APP}/botUser/photo`, (call) => {
    requireManager(call);
    const userId = botUserOf(appIn(call));
    storeSentPicture(call, userId);
    tellOfBotUser(call, call.caller.orgId, userId);
    const { id, botUser } = appIn(call);
    call.publish(
      { orgId: call.caller.orgId },
      { type: 'IntegrationBotUserPhotoUpdated', integrationId: id, photoUrl: botUser?.photoUrl ?? '' },
    );
  });
  on.delete(`${APP}/botUser/photo`, (call) => {
    requireManager(call);
    const app = appIn(call);
    const userId = botUserOf(app);
    removePicture(call.context.db, userId);
    tellOfBotUser(call, call.caller.orgId, userId);
    call.publish(
      { orgId: call.caller.orgId },
      { type: 'IntegrationBotUserPhotoDeleted', integrationId: app.id },
    );
  });
}

export const requireManager = ({ context, caller }: Call): void =>
  requirePermission(context, caller, 'halvio.integration|update');

export const appIn = ({ context, caller, params }: Call<'id'>): Integration =>
  integrationOf(context, caller.orgId, params.id);

const seenBy = ({ context, caller }: Call, app: Integration): Integration =>
  hasPermission(context, caller.userId, 'halvio.integration|update') ? app : withoutAddress(app);

const botUserOf = ({ botUser }: Integration): string =>
  found(botUser, 'This app posts in nobody’s name.').userId;

function addFromCatalog(
  call: Call,
  installations: Installations,
  catalogEntryId: string,
): CreatedIntegration | IntegrationInstallation | undefined {
  const { context, caller } = call;
  const { name, description, icon, type, configuration } = catalogApp(catalogEntryId);
  if (integrationsOf(context, caller.orgId).some((app) => app.catalogEntryId === catalogEntryId)) {
    throw badRequest('The organization already has this app.');
  }
  const postsByItself = type === 'IncomingWebhook';
  const id = insertIntegration(
    context,
    caller.orgId,
    {
      name,
      description,
      icon,
      type,
      configuration,
      catalogEntryId,
      status: type === 'OAuthApp' ? 'PendingInstall' : 'Enabled',
      createdByUserId: caller.userId,
    },
    postsByItself ? addBotUser(call, caller.orgId, name, 'Bot') : undefined,
  );
  tellOfIntegration(call, caller.orgId, id, 'IntegrationCreated');
  if (type === 'OAuthApp') {
    return { integrationId: id, installUrl: installations.start(call, caller.orgId, id) };
  }
  if (postsByItself) {
    return { integrationId: id, ...issueCredentials(context, id, false) };
  }
  call.reply.header('Location', `${call.reply.request.url}/${id}`);
  return undefined;
}

function addCustom(call: Call): CreatedIntegration {
  const { context, caller, body } = call;
  const fields = readFields(body, { type: isOneOf('IncomingWebhook', 'Bot'), configuration: isObject });
  const type = required(fields.type, 'type');
  const isBot = type === 'Bot';
  const name = appNameIn(body);
  const description = appDescriptionIn(body);
  const configuration = isBot ? configurationIn(type, fields.configuration ?? {}) : undefined;
  const id = insertIntegration(
    context,
    caller.orgId,
    {
      type,
      name,
      description,
      configuration,
      status: 'Enabled',
      catalogEntryId: null,
      createdByUserId: caller.userId,
    },
    addBotUser(call, caller.orgId, name, isBot ? 'IntegrationBot' : 'Bot'),
  );
  requireFreeCommands(context, caller.orgId, integrationOf(context, caller.orgId, id));
  tellOfIntegration(call, caller.orgId, id, 'IntegrationCreated');
  return { integrationId: id, ...issueCredentials(context, id, isBot) };
}

function change(call: Call<'id'>, app: Integration): void {
  const { context, caller } = call;
  const { status, configuration, botUser } = readFields(call.body, {
    status: isOneOf('Enabled', 'Disabled'),
    configuration: isObject,
    botUser: isObject,
  });
  if (status && app.status === 'PendingInstall') {
    throw badRequest('This app has to be installed first.');
  }
  if (botUser) {
    changeBotUser(call, caller.orgId, botUserOf(app), botUserIn(botUser));
  }
  changeIntegration(context, app.id, {
    ...(status && { status }),
    ...(configuration && { configuration: configurationIn(app.type, configuration) }),
  });
  const changed = appIn(call);
  if (configuration || (status === 'Enabled' && app.status !== status)) {
    requireFreeCommands(context, caller.orgId, changed);
  }
  tellOfIntegration(call, caller.orgId, app.id, 'IntegrationUpdated');
}
