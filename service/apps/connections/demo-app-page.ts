import { FastifyInstance, FastifyReply } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { ServiceContext } from '../../core/context';
import { isOneOf, isText, readFields } from '../../core/fields';
import { ShortLived } from '../../core/short-lived';
import { FORM_STYLES, formBodies, page } from '../../site/page';
import { integrationsOf } from '../integrations';
import { connect, isConnectable } from './app-connections';

export const DEMO_APP_PAGE = '/demo-app/connect';

/** Somebody who has asked to link their account with an app. */
export interface Consent {
  readonly orgId: string;
  readonly userId: string;
  readonly integrationId: string;
}

const LONGEST_ACCOUNT = 100;

const question = (appName: string, error = '') =>
  page(
    escapeHtml(appName),
    `<p class="second">This page stands in for the sign-in at ${escapeHtml(appName)}. Halvio asks for access to
      your account there, to send you messages and to answer your commands.</p>
    <form method="post">
      <label>Account name
        <input name="account" autocomplete="off" maxlength="${LONGEST_ACCOUNT}" autofocus></label>
      ${error && `<p class="error" role="alert">${escapeHtml(error)}</p>`}
      <button name="answer" value="allow">Allow</button>
      <button name="answer" value="deny" class="quiet">Deny</button>
    </form>`,
    FORM_STYLES,
  );

const REFUSAL = page(
  'This link no longer works',
  '<p>It works once, for a few minutes. Please start again from Settings → Connected apps in Halvio.</p>',
);

/** The token of the request that a page of an app is about. */
export const requestIn = (query: unknown): string => readFields(query, { request: isText }).request ?? '';

export const showPage = (reply: FastifyReply, html: string, status = 200): FastifyReply =>
  reply.code(status).type('text/html; charset=utf-8').header('Cache-Control', 'no-store').send(html);

/**
 * The page on which an app outside would ask its own users whether Halvio may use their account. Whoever merely opens
 * the address has agreed to nothing.
 */
export function demoAppPage(
  app: FastifyInstance,
  context: ServiceContext,
  consents: ShortLived<Consent>,
): void {
  const read = (query: unknown) => {
    const request = requestIn(query);
    const consent = consents.get(request);
    const integration =
      consent && integrationsOf(context, consent.orgId).find(({ id }) => id === consent.integrationId);
    return consent && integration && isConnectable(integration)
      ? { consent, appName: integration.name, end: () => consents.delete(request) }
      : undefined;
  };
  const goBack = (reply: FastifyReply, outcome: Record<string, string>) =>
    reply.redirect(`${context.url}/settings/connectedApps?${new URLSearchParams(outcome)}`, 303);

  void app.register(async (pages) => {
    formBodies(pages);
    pages.get(DEMO_APP_PAGE, ({ query }, reply) => {
      const asked = read(query);
      return asked ? showPage(reply, question(asked.appName)) : showPage(reply, REFUSAL, 410);
    });
    pages.post(DEMO_APP_PAGE, ({ query, body }, reply) => {
      const asked = read(query);
      if (!asked) {
        return showPage(reply, REFUSAL, 410);
      }
      const { answer, account = '' } = readFields(body, {
        answer: isOneOf('allow', 'deny'),
        account: isText,
      });
      const label = account.trim().slice(0, LONGEST_ACCOUNT);
      if (answer === 'allow' && !label) {
        return showPage(reply, question(asked.appName, 'Please enter the name of your account.'), 400);
      }
      asked.end();
      if (answer !== 'allow') {
        return goBack(reply, { connect: 'error' });
      }
      const { integrationId, userId } = asked.consent;
      if (!connect(context, integrationId, userId, label)) {
        return goBack(reply, { connect: 'error', reason: 'ConnectionLimitReached' });
      }
      context.events.publish({ userIds: [userId] }, { type: 'IntegrationConnectionChanged', integrationId });
      return goBack(reply, { connect: 'success' });
    });
  });
}
