import { spawn } from 'node:child_process';

import { AuthStateResponse } from '@common/protocol/auth-records';

const HEADERS = { 'Content-Type': 'application/vnd.halvio+json;v=1.0' };

/** Ends the service with the tests, however they end: the pipe from them closes then. */
const ENDS_WITH_US = 'data:text/javascript,process.stdin.resume().on("close", () => process.exit())';

/** The real service, in a process of its own and with nothing but its demo people and their talk. */
export interface RunningService {
  readonly url: string;
  signIn(email: string): Promise<AuthStateResponse>;
  stop(): void;
}

export async function startService(): Promise<RunningService> {
  const service = spawn(process.execPath, ['--import', ENDS_WITH_US, '--import', 'tsx', 'service/main.ts'], {
    env: { ...process.env, PORT: '0', HALVIO_DATA: 'memory' },
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  const output = await new Promise<string>((resolve, reject) => {
    let text = '';
    service.stdout.on('data', (chunk) => {
      text += String(chunk);
      if (text.includes('Halvio is ready')) {
        resolve(text);
      }
    });
    service.on('exit', () => reject(new Error(`The service did not start: ${text}`)));
  });
  const url = /Halvio:\s+(\S+)/.exec(output)?.[1] ?? '';
  const passwords = new Map(
    [...output.matchAll(/Sign in as (\S+) with password (\S+)/g)].map(([, email, word]) => [email, word]),
  );
  return {
    url,
    stop: () => service.kill(),
    signIn: async (email) => {
      const answer = await fetch(`${url}/adminapi/v1/stytch/passwords/authenticate`, {
        method: 'POST',
        headers: HEADERS,
        body: JSON.stringify({
          email_address: email,
          password: passwords.get(email),
          organization_id: 'organization-northwind',
        }),
      });
      return (await answer.json()) as AuthStateResponse;
    },
  };
}

/**
 * Another person in the chat. Their requests go straight to the service, and arrive at the client like
 * anybody's.
 */
export class OtherPerson {
  private constructor(
    private readonly url: string,
    private readonly state: AuthStateResponse,
  ) {}

  static async signIn(service: RunningService, email: string): Promise<OtherPerson> {
    return new OtherPerson(service.url, await service.signIn(email));
  }

  get userId(): string {
    return this.state.member?.trusted_metadata.user_id ?? '';
  }

  /** Gives the id of what was created, or the JSON of what was read. `path` begins below the org. */
  async send<Answer = string>(method: string, path: string, body?: unknown): Promise<Answer> {
    const orgId = this.state.member?.trusted_metadata.org_id;
    const answer = await fetch(`${this.url}/api/v1/orgs/${orgId}/${path}`, {
      method,
      headers: { ...HEADERS, Authorization: `Bearer ${this.state.session_token}` },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    if (!answer.ok) {
      throw new Error(`${method} ${path} answered ${answer.status}: ${await answer.text()}`);
    }
    const location = answer.headers.get('Location');
    return (location ? location.split('/').pop() : await answer.json().catch(() => undefined)) as Answer;
  }

  post(chatPath: string, text: string): Promise<string> {
    return this.send('POST', `${chatPath}/messages`, { body: [{ type: 'TextMessageBlock', text }] });
  }
}
