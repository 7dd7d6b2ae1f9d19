import { Service } from '@angular/core';
import { Observable, Subject } from 'rxjs';

/**
 * A message between the windows of a call, with its fields beside the type. They have to be values that can be copied:
 * no functions, no live objects.
 */
export interface CallMessage {
  readonly type: string;
  readonly [field: string]: unknown;
}

/** Connects the windows that show the same call. What one posts arrives at the others. */
@Service()
export class CallsBroadcastChannel {
  private readonly received = new Subject<CallMessage>();
  private channel: BroadcastChannel | undefined;

  readonly messages$: Observable<CallMessage> = this.received.asObservable();

  init(callId: string): void {
    const name = `halvio-call-${callId}`;
    if (this.channel?.name !== name) {
      this.close();
      this.channel = new BroadcastChannel(name);
      this.channel.onmessage = ({ data }: MessageEvent<CallMessage>) => this.received.next(data);
    }
  }

  postMessage(message: CallMessage): void {
    this.channel?.postMessage(message);
  }

  close(): void {
    this.channel?.close();
    this.channel = undefined;
  }
}
