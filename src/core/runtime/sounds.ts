import { withTimeout } from "./timeLimits";

/** One audio context for the page. Browsers let it sound only after a person touched something: `unlockAudioContext`. */
let sharedContext: AudioContext | undefined;

const RESUME_LIMIT_MS = 500;

function getAudioContext(): AudioContext | undefined {
  if (typeof AudioContext === "function") sharedContext ??= new AudioContext();
  return sharedContext;
}

/** After a call or a locked screen, Safari's is "interrupted" and stays silent until it is resumed. */
const isSilent = (context: AudioContext | undefined): context is AudioContext =>
  context?.state === "suspended" || context?.state === "interrupted";

export function unlockAudioContext(): void {
  try {
    const context = getAudioContext();
    if (isSilent(context)) context.resume().catch(() => {});
  } catch {
    // The application works without sound.
  }
}

/** A code was read. */
export async function playScanBeep(): Promise<void> {
  try {
    navigator.vibrate?.(70);
    const context = getAudioContext();
    // Until a person has touched the page, the browser doesn't answer this call at all.
    if (isSilent(context)) await withTimeout(context.resume(), RESUME_LIMIT_MS);
    if (context)
      playTone(context, { type: "square", frequency: 880, loudness: 0.08, fadedAfterS: 0.12, stopsAfterS: 0.13 });
  } catch {
    // Neither sound nor vibration is worth a failure.
  }
}

/** A code was read, and its article isn't in the cart. Low and long, as every reader beeps high and short by itself. */
export const playRefusal = (): void =>
  playSoftly({ type: "square", frequency: 220, loudness: 0.12, fadedAfterS: 0.45, stopsAfterS: 0.5 });

/** A notice came in. */
export const playNotificationChime = (): void =>
  playSoftly({ type: "sine", frequency: 660, loudness: 0.04, fadedAfterS: 0.18, stopsAfterS: 0.2 });

/** Something happened in the restaurant. */
export const playOperationBeep = (): void =>
  playSoftly({ type: "sine", frequency: 880, loudness: 0.025, fadedAfterS: 0.11, stopsAfterS: 0.12 });

function playSoftly(tone: Tone): void {
  unlockAudioContext();
  try {
    const context = getAudioContext();
    if (context) playTone(context, tone);
  } catch {
    // A page without sound goes on without it.
  }
}

interface Tone {
  type: OscillatorType;
  frequency: number;
  loudness: number;
  fadedAfterS: number;
  stopsAfterS: number;
}

/** Rises within 10 ms and fades: a tone that starts or stops at once clicks. */
function playTone(context: AudioContext, { type, frequency, loudness, fadedAfterS, stopsAfterS }: Tone): void {
  const oscillator = context.createOscillator();
  const gain = context.createGain();
  const start = context.currentTime;
  oscillator.type = type;
  oscillator.frequency.value = frequency;
  gain.gain.setValueAtTime(0.0001, start);
  gain.gain.exponentialRampToValueAtTime(loudness, start + 0.01);
  gain.gain.exponentialRampToValueAtTime(0.0001, start + fadedAfterS);
  oscillator.connect(gain).connect(context.destination);
  oscillator.start(start);
  oscillator.stop(start + stopsAfterS);
}
