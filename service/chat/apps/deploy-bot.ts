import { Database } from '../../core/database';
import { findMessages, textOf } from '../messages/message';
import { App, AppAnswer, AppCommand } from './app';

/** Allows only characters that have no meaning in the format of messages, since the answer repeats them. */
const DEPLOYMENT = /^([a-z0-9][a-z0-9. -]{0,60}?)\s+to\s+(staging|production)$/i;
const MOST_SHOWN = 5;
/** How many messages the bot searches for deployments. */
const MOST_READ = 200;

/** Nobody outside has this address, so the service answers there by itself. */
export const DEPLOY_BOT_URL = 'https://deploy-bot.example/api/bot';

/** The demo's app: it deploys releases and lists the latest deployments of a chat. */
export const deployBot =
  (db: Database): App =>
  async (command) =>
    command.command === '/deploy' ? deploy(command) : listDeployments(db, command);

function deploy({ text }: AppCommand): AppAnswer {
  const [, release, place = ''] = DEPLOYMENT.exec(text) ?? [];
  if (!release) {
    return { text: 'Say what goes where: `/deploy almanac 7.4.0 to staging`', isError: true };
  }
  return {
    text: 'Done. Everybody here can see it.',
    message: [{ type: 'TextMessageBlock', text: `Deployed **${release}** to ${place.toLowerCase()}.` }],
  };
}

function listDeployments(db: Database, { chatId, botUserId }: AppCommand): AppAnswer {
  const written = findMessages(
    db,
    'chat_id = ? AND author_id = ? ORDER BY created_at DESC LIMIT ?',
    chatId,
    botUserId,
    MOST_READ,
  );
  const deployments = written.flatMap(({ body, createdDateTime }) => {
    const report = textOf(body).trim() || String(body[0]?.['title'] ?? '');
    const [deployed] = /^Deployed .*? to \w+/.exec(report) ?? [];
    return deployed ? [`- ${createdDateTime.slice(0, 10)}: ${deployed.replaceAll('**', '')}`] : [];
  });
  return { text: deployments.slice(0, MOST_SHOWN).join('\n') || 'Nothing was deployed from here yet.' };
}
