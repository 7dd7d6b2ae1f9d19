import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { Server, createConnection, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** One process for each data folder; the others hand it their command line. */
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
      onLaunch(JSON.parse(Buffer.concat(await socket.toArray()).toString()));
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

  private isOwnerAlive(): boolean {
    try {
      return process.kill(Number(readFileSync(this.file, 'utf8')), 0);
    } catch {
      return false;
    }
  }
}
