import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { type ChatStore, showChatToast, useChat, useChatStore } from "../app/chatState";
import { describeFullChat, measureAttachmentRoom, readFileAsDataUrl, toContentBytes } from "./attachments";
import { sendChatMessage } from "./sendChatMessage";
import { recordVoice, type VoiceRecording } from "./voiceRecording";

export interface VoiceNote {
  /** None while the browser asks whether it may use the microphone. */
  recording?: VoiceRecording;
  startedAt: number;
  /** It has stopped, and waits to be sent. */
  endedAt?: number;
  /** It stopped by itself: more wouldn't have fitted. */
  isFull?: boolean;
}

type VoiceNotes = Readonly<Record<string, VoiceNote>>;

/** By conversation: a note that somebody was recording waits there until they come back. */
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

/** One note takes no more than half of what is left: a forgotten recording leaves room for others. */
const LARGEST_SHARE = 1 / 2;
/** Some ten seconds. */
const SHORTEST_NOTE_BYTES = 20 * 1_024;

export async function startVoiceRecording(store: ChatStore): Promise<void> {
  const state = store.getState();
  const { openThreadId: threadId } = state;
  if (!threadId || getVoiceNote(store, threadId)) return;
  const room = measureAttachmentRoom(state, threadId);
  const maxBytes = toContentBytes(room * LARGEST_SHARE);
  if (maxBytes < SHORTEST_NOTE_BYTES) return showChatToast(store, describeFullChat("audio", room));
  const asked: VoiceNote = { startedAt: 0 };
  setVoiceNote(store, threadId, asked);
  try {
    let isFull = false;
    const recording = await recordVoice(maxBytes, () => {
      isFull = true;
    });
    // They have left the conversation before they answered the browser.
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

/** Whoever leaves the conversation is no longer heard. What they have said so far waits for them. */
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
