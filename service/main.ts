import { readIceServers } from './calls/ice-servers';
import { InvalidSetting } from './core/invalid-setting';
import { startService } from './service';
import { readEmbedHosts } from './site/embed-hosts';
import { adviceFor } from './start-advice';

const port = Number(process.env['PORT'] ?? 7400);
const data = process.env['HALVIO_DATA'] ?? '.data';
const { HALVIO_MEDIA: address, HALVIO_MEDIA_SECRET: secret = '' } = process.env;

try {
  const service = await startService({
    port,
    data,
    embedHosts: readEmbedHosts(process.env['HALVIO_EMBED_HOSTS']),
    people: Number(process.env['HALVIO_PEOPLE'] ?? 0),
    iceServers: readIceServers(process.env['HALVIO_ICE_SERVERS']),
    allowLocalBots: process.env['HALVIO_LOCAL_BOTS'] === '1',
    ...(address && { mediaServer: { address, secret } }),
  });
  console.log(`Halvio:  ${service.url}`);
  console.log(`Outbox:  ${service.url}/outbox  (sign-in codes arrive here)`);
  for (const { email, password } of service.demoAccounts) {
    const own = 'your own password (“Trouble logging in?” sets a new one)';
    console.log(`Sign in as ${email} with ${password ? `password ${password}` : own}`);
  }
  console.log('Halvio is ready');
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => void service.close().then(() => process.exit(0)));
  }
} catch (error) {
  const advice = error instanceof InvalidSetting ? error.message : adviceFor(error, port, data);
  if (!advice) {
    throw error;
  }
  console.error(advice);
  process.exit(1);
}
