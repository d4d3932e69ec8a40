/*
 * Shows how long a voice note is, with buttons to discard or send it. The length comes from the
 * note's own times, and a clock renders the bar again each second while the recording runs.
 */
import { SendHorizontal, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { ChatButton } from "../app/ChatButton";
import { useChatStore } from "../app/chatState";
import { formatSeconds } from "../conversation/VoiceNotePlayer";
import { cancelVoiceNote, sendVoiceNote, type VoiceNote } from "./voiceNotes";

/** Replaces the composer while a voice note is recorded, until it is sent or discarded. */
export function VoiceNoteBar({ threadId, note }: { threadId: string; note: VoiceNote }) {
  const store = useChatStore();
  const isRunning = note.endedAt === undefined;
  const now = useClock(isRunning);
  // Once the note has ended, its length stands still: from 1_000 to 8_500 it is 7_500 ms. The
  // clock can lag behind startedAt by up to a tick, and the lower limit keeps that from showing a
  // negative time.
  const lengthMs = Math.max(0, (note.endedAt ?? now) - note.startedAt);
  return (
    <div className="flex items-center gap-2 p-2">
      <ChatButton label="Descartar nota de voz" onClick={() => cancelVoiceNote(store, threadId)}>
        <Trash2 size={20} aria-hidden />
      </ChatButton>
      <p className="flex min-w-0 flex-1 items-center gap-2 tabular-nums" role="timer">
        {isRunning && (
          <span
            aria-hidden
            className="size-2.5 shrink-0 animate-pulse rounded-full bg-bad motion-reduce:animate-none"
          />
        )}
        {isRunning ? "Grabando..." : note.isFull ? "No cabe más en el chat:" : "Nota de voz"}{" "}
        {formatSeconds(lengthMs / 1_000)}
      </p>
      <ChatButton label="Enviar nota de voz" isMain onClick={() => sendVoiceNote(store, threadId)}>
        <SendHorizontal size={20} aria-hidden />
      </ChatButton>
    </div>
  );
}

function useClock(isRunning: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // A finished note needs no ticks, because endedAt then replaces the clock.
    if (!isRunning) return;
    const clock = setInterval(() => setNow(Date.now()), 1_000);
    return () => clearInterval(clock);
  }, [isRunning]);
  return now;
}
