import { CallSignal, IceServer } from '@common/calls/call-relay';

export type Description = NonNullable<CallSignal['description']>;

export interface ServerLinkOptions {
  readonly iceServers: readonly IceServer[];
  send(signal: Pick<CallSignal, 'description' | 'candidate'>): void;
  onChange(state: RTCPeerConnectionState): void;
}

/** One of the two connections to the media server. */
export abstract class ServerLink {
  protected readonly connection: RTCPeerConnection;
  /** The steps of connecting, one after the other, so that each offer is answered before the next one is read. */
  private steps = Promise.resolve();

  constructor(private readonly options: ServerLinkOptions) {
    this.connection = new RTCPeerConnection({ iceServers: options.iceServers as RTCIceServer[] });
    this.connection.onicecandidate = ({ candidate }) => {
      if (candidate) {
        options.send({ candidate: candidate.toJSON() });
      }
    };
    this.connection.onconnectionstatechange = () => options.onChange(this.connection.connectionState);
  }

  get isConnected(): boolean {
    return this.connection.connectionState === 'connected';
  }

  getStats(): Promise<RTCStatsReport> {
    return this.connection.getStats();
  }

  close(): void {
    this.connection.onicecandidate = null;
    this.connection.onconnectionstatechange = null;
    this.connection.close();
  }

  /** Makes the own side of the connection, and tells the server. */
  protected async describe(): Promise<void> {
    await this.connection.setLocalDescription();
    const { type, sdp } = this.connection.localDescription ?? {};
    if (type) {
      this.options.send({ description: { type, sdp } });
    }
  }

  protected step(work: () => Promise<void>): void {
    this.steps = this.steps.then(async () => {
      try {
        if (this.isOpen) {
          await work();
        }
      } catch (error) {
        if (this.isOpen) {
          console.warn('[ServerLink] A step of connecting to the media server has failed', error);
        }
      }
    });
  }

  private get isOpen(): boolean {
    return this.connection.signalingState !== 'closed';
  }
}
