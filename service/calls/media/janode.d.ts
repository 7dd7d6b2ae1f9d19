/** What the service uses of janode, which has no types. Requests reject with what Janus says. */
declare module 'janode' {
  import { EventEmitter } from 'node:events';

  export interface Connection extends EventEmitter {
    /** Keeps the session alive by itself. */
    create(keepAliveSeconds: number): Promise<Session>;
    close(): Promise<void>;
  }

  export interface Session extends EventEmitter {
    attach<Handle>(plugin: {
      readonly id: string;
      readonly Handle: new (...rest: never[]) => Handle;
    }): Promise<Handle>;
  }

  interface Configuration {
    readonly address: { readonly url: string; readonly apisecret: string };
    readonly max_retries: number;
    readonly retry_time_secs: number;
    readonly ws_options: { readonly handshakeTimeout: number };
  }

  const Janode: {
    connect(configuration: Configuration): Promise<Connection>;
    readonly Logger: { setLevel(level: 'none' | 'error' | 'debug'): void };
    readonly EVENT: { readonly SESSION_DESTROYED: string };
  };
  export default Janode;
}

declare module 'janode/plugins/videoroom' {
  import { EventEmitter } from 'node:events';

  export interface Jsep {
    readonly type: 'offer' | 'answer' | 'rollback' | 'pranswer';
    readonly sdp?: string;
  }

  export interface Publisher {
    readonly feed: string;
  }

  export interface Subscription {
    readonly feed: string;
    readonly substream: number;
  }

  export interface SubscribedStream {
    readonly mid: string;
    readonly active: boolean;
    readonly feed_id?: string;
    readonly feed_mid?: string;
  }

  export interface Offered {
    /** Missing when nothing has changed. */
    readonly jsep?: Jsep;
    readonly streams: readonly SubscribedStream[];
  }

  export class VideoRoomHandle extends EventEmitter {
    create(room: {
      readonly room: string;
      readonly description: string;
      readonly max_publishers: number;
      readonly bitrate: number;
    }): Promise<unknown>;
    list(): Promise<{
      readonly list: readonly {
        readonly room: string;
        readonly description: string;
        readonly num_participants: number;
      }[];
    }>;
    destroy(room: { readonly room: string }): Promise<unknown>;
    joinPublisher(as: { readonly room: string }): Promise<unknown>;
    joinConfigurePublisher(as: {
      readonly room: string;
      readonly feed: string;
      readonly jsep: Jsep;
    }): Promise<{ readonly jsep: Jsep }>;
    joinSubscriber(to: {
      readonly room: string;
      readonly streams: readonly Subscription[];
      readonly autoupdate: boolean;
    }): Promise<Offered>;
    update(change: { readonly subscribe: readonly Subscription[] }): Promise<Offered>;
    start(answer: { readonly jsep: Jsep }): Promise<unknown>;
    configure(change: {
      readonly streams: readonly {
        readonly mid: string;
        readonly send: boolean;
        readonly substream?: number;
      }[];
    }): Promise<unknown>;
    trickle(candidate: object | null): Promise<unknown>;
    detach(): Promise<void>;
  }

  const VideoRoom: {
    readonly id: string;
    readonly Handle: typeof VideoRoomHandle;
    readonly EVENT: {
      readonly VIDEOROOM_PUB_LIST: string;
      readonly VIDEOROOM_SC_SUBSTREAM_LAYER: string;
    };
  };
  export default VideoRoom;
}
