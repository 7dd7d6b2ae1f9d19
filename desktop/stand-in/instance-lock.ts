import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { Server, createConnection, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** The owner may just have started and not be listening yet, so it is tried several times. */
const ASK = `
  let tries = 10;
  const ask = () => require('node:net').connect(process.argv[1])
    .on('connect', () => process.exit(0))
    .on('error', () => tries-- ? setTimeout(ask, 100) : process.exit(1));
  ask();`;

/** Allows only one process for each data folder. Others send their command line to it. */
export class InstanceLock {
  private readonly file: string;
  private readonly address: string;
  private server: Server | undefined;

  constructor(folder: string) {
    const name = `halvio-${createHash('sha1').update(folder).digest('hex').slice(0, 16)}`;
    this.file = join(folder, 'instance.lock');
    this.address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`);
    mkdirSync(folder, { recursive: true });
  }

  acquire(onLaunch: (commandLine: string[]) => void): boolean {
    if (this.isOwnerAlive()) {
      return false;
    }
    writeFileSync(this.file, String(process.pid));
    if (process.platform !== 'win32') {
      rmSync(this.address, { force: true });
    }
    this.server = createServer(async (socket) => {
      const commandLine = Buffer.concat(await socket.toArray()).toString();
      if (commandLine) {
        onLaunch(JSON.parse(commandLine));
      }
    }).listen(this.address);
    return true;
  }

  async tellOwner(commandLine: readonly string[]): Promise<void> {
    await new Promise((resolve) => {
      const socket = createConnection(this.address);
      socket.on('close', resolve);
      socket.on('error', resolve);
      socket.end(JSON.stringify(commandLine));
    });
  }

  release(): void {
    if (this.server) {
      this.server.close();
      rmSync(this.file, { force: true });
    }
  }

  /**
   * Whether the process that has the lock is alive. After a crash its number may belong to another program,
   * which doesn't answer.
   */
  private isOwnerAlive(): boolean {
    try {
      process.kill(Number(readFileSync(this.file, 'utf8')), 0);
    } catch {
      return false;
    }
    return spawnSync(process.argv[0] ?? '', ['-e', ASK, this.address]).status === 0;
  }
}
