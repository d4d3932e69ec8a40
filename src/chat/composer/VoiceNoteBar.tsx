import { SendHorizontal, Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { useChatStore } from "../app/chatState";
import { COMPOSER_BUTTON_STYLE, MAIN_BUTTON_STYLE } from "./composerButtons";
import { cancelVoiceNote, sendVoiceNote, type VoiceNote } from "./voiceNotes";

/** In place of the composer while somebody speaks, and until they send what they said. */
export function VoiceNoteBar({ threadId, note }: { threadId: string; note: VoiceNote }) {
  const store = useChatStore();
  const isRunning = note.endedAt === undefined;
  const now = useClock(isRunning);
  const time = formatLength((note.endedAt ?? now) - note.startedAt);
  return (
    <div className="flex items-center gap-2 p-2">
      <button
        type="button"
        aria-label="Descartar nota de voz"
        title="Descartar nota de voz"
        onClick={() => cancelVoiceNote(store, threadId)}
        className={COMPOSER_BUTTON_STYLE}
      >
        <Trash2 size={20} aria-hidden />
      </button>
      <p className="flex min-w-0 flex-1 items-center gap-2 tabular-nums" role="timer">
        {isRunning && (
          <span
            aria-hidden
            className="size-2.5 shrink-0 animate-pulse rounded-full bg-bad motion-reduce:animate-none"
          />
        )}
        {isRunning ? "Grabando..." : note.isFull ? "No cabe más en el chat:" : "Nota de voz"} {time}
      </p>
      <button
        type="button"
        aria-label="Enviar nota de voz"
        title="Enviar nota de voz"
        onClick={() => sendVoiceNote(store, threadId)}
        className={MAIN_BUTTON_STYLE}
      >
        <SendHorizontal size={20} aria-hidden />
      </button>
    </div>
  );
}

function useClock(isRunning: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isRunning) return;
    const clock = setInterval(() => setNow(Date.now()), 1_000);
    return () => clearInterval(clock);
  }, [isRunning]);
  return now;
}

function formatLength(lengthMs: number): string {
  const seconds = Math.max(0, Math.floor(lengthMs / 1_000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}
