/*
 * Draws the round button over the list that leads to its end, with a badge for new messages. The
 * caller decides when it is mounted and supplies the count; the button itself keeps no state.
 */
import { ChevronDown } from "lucide-react";
import { keyboardKeeping } from "../app/ChatButton";
import { showEndOfThread, useChatStore } from "../app/chatState";

const LABEL = "Ir al final";

/** Scrolls back to the last message, and shows how many have arrived while the person was reading older ones. */
export function EndButton({ newCount }: { newCount: number }) {
  // A count of 0 gives the plain label and no badge, 1 gives "Ir al final: 1 mensaje nuevo", and 3
  // gives "Ir al final: 3 mensajes nuevos".
  const store = useChatStore();
  return (
    <button
      type="button"
      title={LABEL}
      aria-label={newCount ? `${LABEL}: ${newCount} ${newCount === 1 ? "mensaje nuevo" : "mensajes nuevos"}` : LABEL}
      {...keyboardKeeping}
      onClick={() => showEndOfThread(store)}
      className="absolute right-3 bottom-3 z-10 grid size-11 place-items-center rounded-full border border-line bg-surface text-muted shadow-md hover:text-ink md:right-5 dark:bg-surface-2"
    >
      <ChevronDown size={22} aria-hidden />
      {newCount > 0 && (
        <span className="absolute -top-2.5 min-w-5 ring-2 ring-surface rounded-full bg-ink px-1.5 text-center font-semibold text-app text-caption leading-5 tabular-nums">
          {newCount}
        </span>
      )}
    </button>
  );
}
