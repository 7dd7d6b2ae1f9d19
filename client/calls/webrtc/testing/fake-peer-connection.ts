/**
 * Stands in for the browser's peer connection in tests, without any network. Descriptions drive
 * it: a local one is an answer if a remote offer is waiting and an offer otherwise, and the
 * signaling state follows. Transceivers get their mid when an offer is made or taken, which is how
 * tests find the place of a track. Connection states don't change by themselves; a test sets them
 * through change().
 */
interface FakeDescription {
  readonly type: 'offer' | 'answer';
  /** Names the connection that made it, and which of its own descriptions it is. */
  readonly sdp: string;
}

class FakeTransceiver {
  mid: string | null = null;
  direction = 'recvonly';
  readonly receiver = { track: {} };
  readonly sender = {
    track: null as unknown,
    replaceTrack: async (track: unknown) => void (this.sender.track = track),
    // Hands out copies, so altering the result has no effect until it is given to setParameters().
    getParameters: () => ({ encodings: this.encodings.map((encoding) => ({ ...encoding })) }),
    setParameters: async ({ encodings }: RTCRtpSendParameters) => void (this.encodings = encodings),
  };

  constructor(private encodings: readonly RTCRtpEncodingParameters[] = [{}]) {}

  /**
   * A stopped transceiver stays in the connection's list and is merely filtered out when read, so
   * the later ones keep their index and thus their mid.
   */
  stop(): void {
    this.direction = 'stopped';
  }
}

/** Goes through the states of the browser's own connection, and refuses what that would refuse. */
export class FakePeerConnection {
  /**
   * Counts across all instances, so that descriptions of different connections never look alike.
   */
  private static made = 0;

  signalingState: 'stable' | 'have-local-offer' | 'closed' = 'stable';
  connectionState = 'new';
  onconnectionstatechange: (() => void) | null = null;
  localDescription: FakeDescription | null = null;
  remoteDescription: FakeDescription | null = null;
  private remoteOffer: FakeDescription | undefined;
  private transceivers: FakeTransceiver[] = [];
  private readonly name = `connection ${++FakePeerConnection.made}`;

  /**
   * Calls the handler synchronously, before change() returns.
   */
  change(connectionState: string): void {
    this.connectionState = connectionState;
    this.onconnectionstatechange?.();
  }

  addTransceiver(
    _kind: string,
    { direction = 'sendrecv', sendEncodings }: RTCRtpTransceiverInit,
  ): FakeTransceiver {
    const transceiver = new FakeTransceiver(sendEncodings);
    transceiver.direction = direction;
    this.transceivers.push(transceiver);
    return transceiver;
  }

  getTransceivers(): FakeTransceiver[] {
    return this.transceivers.filter(({ direction }) => direction !== 'stopped');
  }

  async setLocalDescription(): Promise<void> {
    const type = this.remoteOffer ? 'answer' : 'offer';
    this.localDescription = { type, sdp: `${this.name} ${type}` };
    this.signalingState = type === 'offer' ? 'have-local-offer' : 'stable';
    // The offer is used up by its answer, so the next local description is an offer again.
    this.remoteOffer = undefined;
    if (type === 'offer') {
      this.transceivers.forEach((transceiver, index) => (transceiver.mid = String(index)));
    }
  }

  async setRemoteDescription(description: FakeDescription): Promise<void> {
    this.remoteDescription = description;
    if (description.type === 'answer') {
      // An answer without an open offer is refused, also a second answer to the same offer.
      if (this.signalingState !== 'have-local-offer') {
        throw new DOMException('Called in wrong state: stable', 'InvalidStateError');
      }
      this.signalingState = 'stable';
      return;
    }
    if (this.signalingState === 'have-local-offer') {
      // Taken back: what was laid out for the offer belongs to nothing any more.
      this.transceivers.forEach((transceiver) => (transceiver.mid = null));
    }
    this.signalingState = 'stable';
    this.remoteOffer = description;
    // Places are laid out once and reused by later offers. After an offer was taken back no mid is
    // left, so three new transceivers join the own ones: with three own, the list then holds six,
    // and the mids 0 to 2 belong to the last three.
    if (!this.transceivers.some(({ mid }) => mid !== null)) {
      for (const mid of ['0', '1', '2']) {
        const transceiver = new FakeTransceiver();
        transceiver.mid = mid;
        this.transceivers.push(transceiver);
      }
    }
  }

  restartIce(): void {
    // The next offer finds a new way.
  }

  async addIceCandidate(): Promise<void> {
    // Candidates change nothing here.
  }

  close(): void {
    this.signalingState = 'closed';
  }
}
