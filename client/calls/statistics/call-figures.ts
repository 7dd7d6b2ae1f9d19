/** What browsers measure for one stream of a connection, as far as it helps to explain a bad call. */
const FIGURES = [
  'audioLevel',
  'bytesSent',
  'bytesReceived',
  'codec',
  'currentRoundTripTime',
  'frameWidth',
  'frameHeight',
  'framesPerSecond',
  'jitter',
  'kind',
  'mediaSourceId',
  'qualityLimitationReason',
  'rid',
  'ssrc',
  'trackType',
] as const;

/**
 * A figure that the browser didn't report is left out of the object, while isSent is there for
 * every stream.
 */
export type StreamFigures = Readonly<Partial<Record<(typeof FIGURES)[number], string | number>>> & {
  readonly isSent: boolean;
};

type Measured = Readonly<Record<string, string | number | undefined>>;

/** The streams of one connection: what is sent to the other person, and what comes from them. */
export function streamFigures(report: ReadonlyMap<string, Measured>): readonly StreamFigures[] {
  const all = [...report.values()];
  // The round trip belongs to the pair of network addresses in use, not to a stream. It is looked
  // up once and copied to every stream below; without a nominated pair that figure is missing.
  const roundTrip = all.find(({ type, nominated }) => type === 'candidate-pair' && nominated);
  return all
    .filter(({ type }) => type === 'outbound-rtp' || type === 'inbound-rtp')
    .map((stream) => {
      // The copied fields come first, so the three below replace what the stream may hold under
      // the same name. The codec is a separate entry of the report, found by the stream's codecId.
      const measured: Measured = {
        ...stream,
        codec: report.get(String(stream['codecId']))?.['mimeType'],
        currentRoundTripTime: roundTrip?.['currentRoundTripTime'],
        trackType: stream['kind'],
      };
      // Drops only what is undefined. A measured 0, such as the audio level of a silent stream,
      // stays.
      const known = FIGURES.filter((name) => measured[name] !== undefined);
      return {
        ...Object.fromEntries(known.map((name) => [name, measured[name]])),
        isSent: stream['type'] === 'outbound-rtp',
      };
    });
}

/**
 * Sums up the streams of all connections together, split by direction. Without streams the numbers
 * are 0 and the texts empty; the 0 given to Math.max matters there, since the maximum of nothing
 * would be -Infinity.
 */
export function aggregates(streams: readonly StreamFigures[]) {
  const sent = streams.filter(({ isSent }) => isSent);
  const received = streams.filter(({ isSent }) => !isSent);
  return {
    publisher: {
      totalBytesSent: sum(valuesOf(sent, 'bytesSent')),
      ...delays(sent),
      qualityLimitationReasons: textsOf(sent, 'qualityLimitationReason'),
      codec: textsOf(sent, 'codec'),
    },
    subscriber: {
      totalBytesReceived: sum(valuesOf(received, 'bytesReceived')),
      ...delays(received),
      highestFrameWidth: Math.max(0, ...valuesOf(received, 'frameWidth')),
      highestFrameHeight: Math.max(0, ...valuesOf(received, 'frameHeight')),
      highestFramesPerSecond: Math.max(0, ...valuesOf(received, 'framesPerSecond')),
    },
  };
}

/**
 * Every stream counts once, so a connection with more streams weighs more in the round trip: three
 * streams at 0.04 s and one at 0.08 s give 50 ms.
 */
const delays = (streams: readonly StreamFigures[]) => ({
  averageJitterInMs: averageMs(valuesOf(streams, 'jitter')),
  averageRoundTripTimeInMs: averageMs(valuesOf(streams, 'currentRoundTripTime')),
});

/**
 * Leaves out missing figures instead of counting them as 0, which would pull the averages down.
 */
const valuesOf = (streams: readonly StreamFigures[], name: (typeof FIGURES)[number]) =>
  streams.map((stream) => stream[name]).filter((value) => typeof value === 'number');
/**
 * Names each text once, in the order of its first appearance: video/VP8, audio/opus and video/VP8
 * become "video/VP8, audio/opus".
 */
const textsOf = (streams: readonly StreamFigures[], name: (typeof FIGURES)[number]) =>
  [...new Set(streams.flatMap((stream) => stream[name] ?? []))].join(', ');
const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/** Browsers measure in seconds. */
const averageMs = (values: readonly number[]) =>
  values.length ? Math.round((sum(values) / values.length) * 1000) : 0;
