/** Enough to understand every word. One minute takes no more space than a photo. */
const BITS_PER_SECOND = 16_000;
/** The interval at which the recorder returns its data, so that a note can be stopped before it is too large. */
const CHUNK_MS = 1_000;

export interface VoiceRecording {
  /** Stops the recording and releases the microphone. */
  stop(): void;
  /** Resolves to the recording once it has stopped, or to null when it is empty. */
  sound: Promise<Blob | null>;
}

/** Records until `stop` is called, `maxBytes` is nearly reached, or the microphone is taken away. */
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

/**
 * Collects the recording. `onGrow` receives the size that it would have with another chunk and the data that the
 * recorder returns at the end.
 */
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
      // The type depends on the device. With a wrong one, others couldn't play the note.
      const type = recorder.mimeType || chunks[0]?.type || "audio/webm";
      resolve(chunks.length ? new Blob(chunks, { type }) : null);
    };
  });
}
