import { FastifyInstance, FastifyReply } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { ServiceContext } from '../../core/context';
import { isOneOf, isText, readFields } from '../../core/fields';
import { ShortLived } from '../../core/short-lived';
import { consentForm, consentPage, showPage } from '../consent-page';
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

const question = (appName: string, error = ''): string => {
  const name = escapeHtml(appName);
  return consentForm(
    appName,
    `This page stands in for the sign-in at ${name}. Halvio asks for access to your account there, to send you messages
      and to answer your commands.`,
    `<label>Account name
        <input name="account" autocomplete="off" maxlength="${LONGEST_ACCOUNT}" autofocus></label>
      ${error && `<p class="error" role="alert">${escapeHtml(error)}</p>`}`,
  );
};

/** The page on which an app outside would ask its own users whether Halvio may use their account. */
export function demoAppPage(
  app: FastifyInstance,
  context: ServiceContext,
  consents: ShortLived<Consent>,
): void {
  const goBack = (reply: FastifyReply, outcome: Record<string, string>) =>
    reply.redirect(`${context.url}/settings/connectedApps?${new URLSearchParams(outcome)}`, 303);

  consentPage(app, DEMO_APP_PAGE, {
    source: 'Settings → Connected apps',
    find: (token) => {
      const consent = consents.get(token);
      const integration =
        consent && integrationsOf(context, consent.orgId).find(({ id }) => id === consent.integrationId);
      return consent && integration && isConnectable(integration)
        ? { ...consent, appName: integration.name, end: () => consents.delete(token) }
        : undefined;
    },
    question: ({ appName }) => question(appName),
    answer: ({ appName, integrationId, userId, end }, { body }, reply) => {
      const { answer, account = '' } = readFields(body, {
        answer: isOneOf('allow', 'deny'),
        account: isText,
      });
      const label = account.trim().slice(0, LONGEST_ACCOUNT);
      if (answer === 'allow' && !label) {
        return showPage(reply, question(appName, 'Please enter the name of your account.'), 400);
      }
      end();
      if (answer !== 'allow') {
        return goBack(reply, { connect: 'error' });
      }
      if (!connect(context, integrationId, userId, label)) {
        return goBack(reply, { connect: 'error', reason: 'ConnectionLimitReached' });
      }
      context.events.publish({ userIds: [userId] }, { type: 'IntegrationConnectionChanged', integrationId });
      return goBack(reply, { connect: 'success' });
    },
  });
}
