import { FastifyInstance } from 'fastify';

import { escapeHtml } from '@common/messages/html';

import { ServiceContext } from '../core/context';
import { isOneOf, readFields } from '../core/fields';
import { newToken } from '../core/secrets';
import { ShortLived } from '../core/short-lived';
import { Work } from '../core/work';
import { FORM_STYLES, formBodies, page } from '../site/page';
import { tellOfIntegration } from './app-events';
import { requestIn, showPage } from './connections/demo-app-page';
import { changeIntegration, integrationsOf } from './integrations';

const INSTALL_PAGE = '/demo-app/install';
const MINUTES = 10;

interface Installation {
  readonly orgId: string;
  readonly integrationId: string;
}

const question = (appName: string) =>
  page(
    escapeHtml(appName),
    `<p class="second">This page stands in for the one of ${escapeHtml(appName)}. The app asks for access to your
      organization, to send messages to its people and to answer their commands.</p>
    <form method="post">
      <button name="answer" value="allow">Allow</button>
      <button name="answer" value="deny" class="quiet">Deny</button>
    </form>`,
    FORM_STYLES,
  );

const REFUSAL = page(
  'This link no longer works',
  "<p>It works once, for a few minutes. Please start again from the app's settings in Halvio.</p>",
);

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
    const find = (query: unknown) => {
      const token = requestIn(query);
      const installation = this.open.get(token);
      const integration =
        installation &&
        integrationsOf(context, installation.orgId).find(({ id }) => id === installation.integrationId);
      return installation && integration?.status === 'PendingInstall'
        ? { ...installation, name: integration.name, end: () => this.open.delete(token) }
        : undefined;
    };
    void app.register(async (pages) => {
      formBodies(pages);
      pages.get(INSTALL_PAGE, ({ query }, reply) => {
        const asked = find(query);
        return asked ? showPage(reply, question(asked.name)) : showPage(reply, REFUSAL, 410);
      });
      pages.post(INSTALL_PAGE, (request, reply) => {
        const asked = find(request.query);
        if (!asked) {
          return showPage(reply, REFUSAL, 410);
        }
        const { answer } = readFields(request.body, { answer: isOneOf('allow', 'deny') });
        const { orgId, integrationId } = asked;
        asked.end();
        const isAllowed = answer === 'allow';
        if (isAllowed) {
          changeIntegration(context, integrationId, { status: 'Enabled' });
          const work: Work = { context, publish: (audience, event) => request.publish(audience, event) };
          tellOfIntegration(work, orgId, integrationId, 'IntegrationUpdated');
        }
        const address = `${context.url}/settings/integrations/${encodeURIComponent(integrationId)}`;
        return reply.redirect(isAllowed ? address : `${address}?install=error`, 303);
      });
    });
  }
}
