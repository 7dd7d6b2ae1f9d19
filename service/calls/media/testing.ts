import { ChildProcess, spawn, spawnSync } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

import { MediaServerOptions } from './media-server';

/** Tests that need the media server are skipped without it, and say so in their names. */
export const hasJanus = spawnSync('janus', ['--version']).error === undefined;

const PLUGINS =
  'audiobridge duktape echotest lua nosip recordplay sip streaming textroom videocall voicemail';
const TRANSPORTS = 'http mqtt nanomsg pfunix rabbitmq';
const libraries = (names: string) =>
  names
    .split(' ')
    .map((name) => `libjanus_${name}.so`)
    .join();

/** A Janus of the test's own, on a free port of this machine, that can be stopped and started again. */
export class TestJanus {
  private process: ChildProcess | undefined;

  private constructor(
    private readonly folder: string,
    private readonly port: number,
    readonly options: MediaServerOptions,
  ) {}

  static async start(): Promise<TestJanus> {
    const folder = await mkdtemp(join(tmpdir(), 'halvio-janus-'));
    const port = await freePort();
    const secret = 'for tests';
    const settings = {
      'janus.jcfg': `general: { api_secret = "${secret}" }
        plugins: { disable = "${libraries(PLUGINS)}" }
        transports: { disable = "${libraries(TRANSPORTS)}" }`,
      'janus.transport.websockets.jcfg': `general: { ws = true, ws_ip = "127.0.0.1", ws_port = ${port} }`,
      'janus.plugin.videoroom.jcfg': 'general: { string_ids = true }',
    };
    await Promise.all(Object.entries(settings).map(([name, text]) => writeFile(join(folder, name), text)));
    const janus = new TestJanus(folder, port, { address: `ws://127.0.0.1:${port}`, secret });
    await janus.run();
    return janus;
  }

  get processId(): number | undefined {
    return this.process?.pid;
  }

  /** Resolves when it can be reached. */
  async run(): Promise<void> {
    this.process = spawn('janus', ['-F', this.folder], { stdio: 'ignore' });
    while (!(await isOpen(this.port))) {
      await pause(20);
    }
  }

  /** Ends the server at once, as a crash does. */
  async kill(): Promise<void> {
    if (this.process?.exitCode === null && this.process.kill('SIGKILL')) {
      await once(this.process, 'exit');
    }
  }

  async remove(): Promise<void> {
    await this.kill();
    await rm(this.folder, { recursive: true });
  }
}

/**
 * A port below those that systems give out themselves. One of those could go to another program before Janus takes it, or
 * while it is stopped.
 */
async function freePort(): Promise<number> {
  const port = randomInt(20_000, 32_000);
  const server = createServer().listen(port, '127.0.0.1');
  try {
    await once(server, 'listening');
  } catch {
    return freePort();
  }
  server.close();
  await once(server, 'close');
  return port;
}

async function isOpen(port: number): Promise<boolean> {
  const socket = connect(port, '127.0.0.1');
  try {
    await once(socket, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}
