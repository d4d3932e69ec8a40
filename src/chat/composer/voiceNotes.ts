import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type ChatStore, showChatToast, useChat, useChatStore } from "../app/chatState";
import {
  describeFullChat,
  measureAttachmentRoom,
  readFileAsDataUrl,
  toContentBytes,
  USUAL_FILE_BYTES,
} from "./attachments";
import { sendChatMessage } from "./sendChatMessage";
import { recordVoice, type VoiceRecording } from "./voiceRecording";

export interface VoiceNote {
  /** The running recording. Missing while the browser asks for access to the microphone. */
  recording?: VoiceRecording;
  startedAt: number;
  /** The time when the recording stopped. It then waits to be sent. */
  endedAt?: number;
  /** True when the recording stopped by itself, because a longer one wouldn't fit. */
  isFull?: boolean;
}

type VoiceNotes = Readonly<Record<string, VoiceNote>>;

/**
 * The voice notes by the conversation's id. A note that somebody was recording is kept until they return to its
 * conversation.
 */
const getVoiceNotes = rememberPerRecord((_store: ChatStore) => createStore<VoiceNotes>(() => ({})));

export function useVoiceNote(): VoiceNote | undefined {
  const threadId = useChat(({ openThreadId }) => openThreadId);
  return useStore(getVoiceNotes(useChatStore()), (notes) => notes[threadId]);
}

const setVoiceNote = (store: ChatStore, threadId: string, note: VoiceNote | undefined) =>
  getVoiceNotes(store).setState(
    ({ [threadId]: _earlier, ...others }) => (note ? { ...others, [threadId]: note } : others),
    true,
  );

const getVoiceNote = (store: ChatStore, threadId: string) => getVoiceNotes(store).getState()[threadId];

/** The size of a recording of about ten seconds. With less space, recording isn't offered. */
const SHORTEST_NOTE_BYTES = 20 * 1_024;

export async function startVoiceRecording(store: ChatStore): Promise<void> {
  const state = store.getState();
  const { openThreadId: threadId } = state;
  if (!threadId || getVoiceNote(store, threadId)) return;
  const room = measureAttachmentRoom(state, threadId);
  // So the note still fits when it is finished, whatever others send meanwhile.
  const maxBytes = toContentBytes(Math.min(room, USUAL_FILE_BYTES));
  if (maxBytes < SHORTEST_NOTE_BYTES) return showChatToast(store, describeFullChat("audio", room));
  const asked: VoiceNote = { startedAt: 0 };
  setVoiceNote(store, threadId, asked);
  try {
    let isFull = false;
    const recording = await recordVoice(maxBytes, () => {
      isFull = true;
    });
    // The person has left the conversation before allowing the microphone.
    if (getVoiceNote(store, threadId) !== asked) return recording.stop();
    const note: VoiceNote = { recording, startedAt: Date.now() };
    setVoiceNote(store, threadId, note);
    await recording.sound;
    if (getVoiceNote(store, threadId) === note) setVoiceNote(store, threadId, { ...note, endedAt: Date.now(), isFull });
  } catch {
    if (getVoiceNote(store, threadId) === asked) setVoiceNote(store, threadId, undefined);
    showChatToast(store, "Microfono bloqueado o inaccesible");
  }
}

/** Stops the recording when the person leaves the conversation. What they have said so far is kept. */
export function leaveVoiceNote(store: ChatStore, threadId: string): void {
  const recording = getVoiceNote(store, threadId)?.recording;
  if (recording) recording.stop();
  else setVoiceNote(store, threadId, undefined);
}

export function cancelVoiceNote(store: ChatStore, threadId: string): void {
  getVoiceNote(store, threadId)?.recording?.stop();
  setVoiceNote(store, threadId, undefined);
}

export async function sendVoiceNote(store: ChatStore, threadId: string): Promise<void> {
  const recording = getVoiceNote(store, threadId)?.recording;
  cancelVoiceNote(store, threadId);
  const sound = await recording?.sound;
  if (sound) await sendChatMessage(store, threadId, { type: "audio", fileUrl: await readFileAsDataUrl(sound) });
}
