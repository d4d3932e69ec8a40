/** Enough to understand each word, and a minute of it takes no more room than a photo. */
const BITS_PER_SECOND = 16_000;
/** The recorder hands over what it has, so that a note stops before it is too long. */
const CHUNK_MS = 1_000;

export interface VoiceRecording {
  /** Frees the microphone too. */
  stop(): void;
  /** What was said, once it has stopped. Null when nothing was. */
  sound: Promise<Blob | null>;
}

/** Stops by itself before it has more bytes than this, and when the microphone is taken away. */
export async function recordVoice(maxBytes: number, onFull: () => void): Promise<VoiceRecording> {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const freeMicrophone = () => {
    for (const track of microphone.getTracks()) track.stop();
  };
  try {
    const recorder = new MediaRecorder(microphone, { audioBitsPerSecond: BITS_PER_SECOND });
    const stop = () => {
      if (recorder.state !== "inactive") recorder.stop();
      freeMicrophone();
    };
    const stopWhenFull = (bytes: number) => {
      if (bytes <= maxBytes || recorder.state === "inactive") return;
      onFull();
      stop();
    };
    const sound = collectSound(recorder, stopWhenFull).finally(stop);
    recorder.start(CHUNK_MS);
    return { stop, sound };
  } catch (error) {
    freeMicrophone();
    throw error;
  }
}

/** Tells how long the note would be with another chunk, and with what the recorder still holds then. */
function collectSound(recorder: MediaRecorder, onGrow: (bytes: number) => void): Promise<Blob | null> {
  const chunks: Blob[] = [];
  let bytes = 0;
  let largestChunk = 0;
  recorder.ondataavailable = ({ data }) => {
    if (!data.size) return;
    chunks.push(data);
    bytes += data.size;
    largestChunk = Math.max(largestChunk, data.size);
    onGrow(bytes + 2 * largestChunk);
  };
  return new Promise((resolve) => {
    recorder.onstop = () => {
      // Some phones record other kinds of sound than most browsers: under a wrong name nobody could play them.
      const type = recorder.mimeType || chunks[0]?.type || "audio/webm";
      resolve(chunks.length ? new Blob(chunks, { type }) : null);
    };
  });
}
