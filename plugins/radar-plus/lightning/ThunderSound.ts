import { errors, http, servers } from '@kovraCore';

const fadeInMs = 3000;

/** The sound of strikes. Where the device has no audio, or does not let it start, it stays silent. */
export class ThunderSound {
  /** Null where it can't be had. */
  private context: AudioContext | null | undefined;
  private sample: AudioBuffer | undefined;
  private runningSince: number | undefined;

  /** Belongs into a touch: before one, browsers let no sound start. */
  wake(): void {
    if (navigator.userActivation?.hasBeenActive === false) return;
    if (this.context === undefined) this.context = this.createContext();
    const { context } = this;
    if (!context) return;
    if (context.state === 'running') {
      this.runningSince ??= performance.now();
      return;
    }
    this.runningSince = undefined;
    // Some phones start only when something is played within the touch.
    const silence = new AudioBufferSourceNode(context, {
      buffer: context.createBuffer(1, 8, context.sampleRate),
    });
    silence.connect(context.destination);
    silence.start();
    context.resume().then(
      () => (this.runningSince ??= performance.now()),
      () => {},
    );
  }

  /** From x to the right of the listener and y behind; the further away, the softer. */
  playStrikeSound(x: number, y: number): void {
    this.wake();
    const { context, sample, runningSince } = this;
    if (!context || !sample || runningSince === undefined) return;
    const source = new AudioBufferSourceNode(context, { buffer: sample });
    source
      .connect(new GainNode(context, { gain: Math.min((performance.now() - runningSince) / fadeInMs, 1) }))
      .connect(new PannerNode(context, { positionX: x, positionZ: y }))
      .connect(context.destination);
    source.start();
  }

  close(): void {
    this.context?.close().catch(() => {});
    this.context = null;
  }

  private createContext(): AudioContext | null {
    if (typeof AudioContext === 'undefined') return null;
    try {
      const context = new AudioContext();
      void this.loadSample(context);
      return context;
    } catch (error) {
      errors.logError('audioContext', 'Failed to create AudioContext', error);
      return null;
    }
  }

  private async loadSample(context: AudioContext): Promise<void> {
    try {
      const url = `${servers.webSite}/img/sounds/blitz_mono.wav`;
      const { data } = await http.get<ArrayBuffer>(url, { binary: true, cache: false });
      if (this.context) this.sample = await context.decodeAudioData(data);
    } catch (error) {
      if (this.context) errors.logError('audioContext', 'Failed to load the lightnings sound sample', error);
    }
  }
}
