/*
 * Shows a search field for the open conversation and leads through the hits. The query and the
 * position live in the store's overlays: typing writes them there, and the component reads them
 * back and derives the hits from the thread's messages. The id of the current hit goes back to the
 * store for the message rows, while Enter and the arrows also have that message highlighted.
 */
import { ArrowDown, ArrowUp, Search, X } from "lucide-react";
import { useDeferredValue, useLayoutEffect, useMemo } from "react";
import { ChatButton } from "../app/ChatButton";
import { closeOverlays, getOpenThread, openOverlay, useChat, useChatStore } from "../app/chatState";
import { highlightMessage } from "../messages/highlightMessage";
import { findMessages, stepAround } from "./messageSearch";

const HIT_MS = 1_200;

/** Searches the open conversation for a text, and steps through the results. */
export function MessageSearchBar() {
  // The presence of the key decides, not its value. An overlay without a value is open too, and
  // OpenSearch then starts with an empty query at position 0.
  const isOpen = useChat(({ overlays }) => "messageSearch" in overlays);
  const threadId = useChat((state) => state.openThreadId);
  // Another thread gets a new OpenSearch, so no deferred query or hits of the former one carry
  // over.
  return isOpen && <OpenSearch key={threadId} />;
}

function OpenSearch() {
  const store = useChatStore();
  const { query = "", position: asked = 0 } = useChat(({ overlays }) => overlays.messageSearch) ?? {};
  const messages = useChat((state) => getOpenThread(state)?.messages);
  // The typed letter appears in the field before the search runs.
  const searched = useDeferredValue(query);
  const hits = useMemo(() => findMessages(messages ?? [], searched), [messages, searched]);
  // The list can shrink below the stored position. If 4 was asked for and 3 hits are left, hits[4]
  // is undefined and the first hit becomes the current one.
  const position = hits[asked] ? asked : 0;
  const hitId = hits[position]?.id;
  // Tells the row of the message that it is the current result, so that it is highlighted.
  useLayoutEffect(() => {
    store.setState({ searchHitId: hitId ?? "" });
    // Also runs when the bar closes, so that no row stays marked as the current result.
    return () => store.setState({ searchHitId: "" });
  }, [store, hitId]);

  const search = (text: string) => openOverlay(store, "messageSearch", { query: text, position: 0 });
  const showHit = (place: number) => {
    const hit = hits[place];
    if (hit) highlightMessage(store, hit.id, HIT_MS);
  };
  const goOn = (step: 1 | -1) => {
    // From position 2 of 3, a step of 1 leads to 0. Without hits the remainder would be NaN, but
    // the arrows are disabled then.
    const next = stepAround(position, step, hits.length);
    openOverlay(store, "messageSearch", { query, position: next });
    // The new place is passed on, because position keeps its old value until the next render.
    showHit(next);
  };
  // Compares the deferred text, which the hits belong to. With query, the notice could flash after
  // the first letter, before it was searched.
  const isMissed = searched !== "" && !hits.length;
  return (
    <div data-quorvi-chat-message-search="true" className="border-line border-b bg-surface px-2 py-1.5">
      <div className="flex items-center gap-1">
        <Search size={18} strokeWidth={1.8} aria-hidden className="mx-1 shrink-0 text-muted" />
        <input
          value={query}
          onChange={({ target }) => search(target.value)}
          // Enter scrolls to the current result, which may be far above. From there the arrows lead to the others.
          onKeyDown={({ key }) => key === "Enter" && showHit(position)}
          aria-label="Buscar en este chat"
          placeholder="Buscar en este chat..."
          enterKeyHint="search"
          autoComplete="off"
          autoCorrect="off"
          autoCapitalize="none"
          spellCheck={false}
          className="h-11 min-w-0 flex-1 bg-transparent text-input outline-none placeholder:text-muted"
        />
        <output className="shrink-0 px-1 text-muted text-small tabular-nums">
          {hits.length ? position + 1 : 0}/{hits.length}
        </output>
        <ChatButton label="Resultado anterior" onClick={() => goOn(-1)} disabled={!hits.length}>
          <ArrowUp size={20} aria-hidden />
        </ChatButton>
        <ChatButton label="Resultado siguiente" onClick={() => goOn(1)} disabled={!hits.length}>
          <ArrowDown size={20} aria-hidden />
        </ChatButton>
        <ChatButton label="Cerrar búsqueda" onClick={() => closeOverlays(store, "messageSearch")}>
          <X size={20} aria-hidden />
        </ChatButton>
      </div>
      {isMissed && <p className="px-1 pb-1 text-muted text-small">Sin resultados en los mensajes cargados.</p>}
    </div>
  );
}
