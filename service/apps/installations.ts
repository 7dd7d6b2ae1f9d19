import { FastifyInstance } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { ServiceContext } from '../core/context';
import { isOneOf, readFields } from '../core/fields';
import { newToken } from '../core/secrets';
import { ShortLived } from '../core/short-lived';
import { Work } from '../core/work';
import { tellOfIntegration } from './app-events';
import { consentForm, consentPage } from './consent-page';
import { changeIntegration, integrationsOf } from './integrations';

const INSTALL_PAGE = '/demo-app/install';
const MINUTES = 10;

interface Installation {
  readonly orgId: string;
  readonly integrationId: string;
}

/** The apps that an admin is installing, each on a page where the app asks for access to the org. */
export class Installations {
  private readonly open = new ShortLived<Installation>(MINUTES);

  constructor(private readonly context: ServiceContext) {}

  /** Makes the app wait for its installation, and gives the address of that. */
  start(work: Work, orgId: string, integrationId: string): string {
    changeIntegration(this.context, integrationId, { status: 'PendingInstall' });
    tellOfIntegration(work, orgId, integrationId, 'IntegrationUpdated');
    const token = newToken();
    this.open.set(token, { orgId, integrationId });
    return `${this.context.url}${INSTALL_PAGE}?request=${token}`;
  }

  register(app: FastifyInstance): void {
    const { context } = this;
    consentPage(app, INSTALL_PAGE, {
      source: "the app's settings",
      find: (token) => {
        const installation = this.open.get(token);
        const integration =
          installation &&
          integrationsOf(context, installation.orgId).find(({ id }) => id === installation.integrationId);
        return installation && integration?.status === 'PendingInstall'
          ? { ...installation, appName: integration.name, end: () => this.open.delete(token) }
          : undefined;
      },
      question: ({ appName }) =>
        consentForm(
          appName,
          `This page stands in for the one of ${escapeHtml(appName)}. The app asks for access to your organization, to
            send messages to its people and to answer their commands.`,
        ),
      answer: ({ orgId, integrationId, end }, request, reply) => {
        const isAllowed = readFields(request.body, { answer: isOneOf('allow', 'deny') }).answer === 'allow';
        end();
        if (isAllowed) {
          changeIntegration(context, integrationId, { status: 'Enabled' });
          const work: Work = { context, publish: (audience, event) => request.publish(audience, event) };
          tellOfIntegration(work, orgId, integrationId, 'IntegrationUpdated');
        }
        const address = `${context.url}/settings/integrations/${encodeURIComponent(integrationId)}`;
        return reply.redirect(isAllowed ? address : `${address}?install=error`, 303);
      },
    });
  }
}
