/*
 * Shows the searchable list of conversations under its header. The typed text is held here, and a
 * deferred copy of it goes through `useFoundThreads`, which first narrows the store's threads to
 * the person's own and then applies the search. The rows that remain go to `LongList`, and an
 * empty result shows the host's text with a way to clear the search.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { SearchInput } from "../../ui/controls/SearchInput";
import { EmptyPlace, showAll } from "../../ui/EmptyPlace";
import { LongList } from "../../ui/longList/LongList";
import { listOwnThreads, useChat } from "../app/chatState";
import type { ChatThread } from "../records/chatThread";
import { ThreadListHeader } from "./ThreadListHeader";
import { ThreadRow } from "./ThreadRow";
import { findThreads } from "./threadRules";

/** Lists all conversations, newest first, below the details of the person they belong to. */
export function ThreadList() {
  const subtitle = useChat(({ host }) => host.subtitle);
  const emptyTitle = useChat(({ host }) => host.emptyThreadsTitle);
  const [search, setSearch] = useState("");
  // The typed letter appears in the field before the search runs.
  const shownSearch = useDeferredValue(search);
  const threads = useFoundThreads(shownSearch);
  return (
    <section aria-label="Conversaciones" className="flex h-full min-h-0 flex-col">
      <ThreadListHeader />
      <div className="border-line border-b px-4 pb-3">
        <SearchInput label="Buscar conversación" placeholder="Buscar..." value={search} onSearch={setSearch} />
        {subtitle && <p className="mt-2 text-muted text-small">{subtitle}</p>}
      </div>
      {threads.length > 0 ? (
        <LongList items={threads} readKey={readThreadId} search={shownSearch} className="flex-1">
          {(thread) => <ThreadRow thread={thread} />}
        </LongList>
      ) : (
        <EmptyPlace title={emptyTitle} action={search !== "" && showAll(() => setSearch(""))} />
      )}
    </section>
  );
}

/**
 * Defined outside the component so that `LongList` gets the same function at every render.
 */
const readThreadId = ({ id }: ChatThread) => id;

/**
 * Each part of the state is selected by itself, because a selector that built a new object would
 * give a different value every time. The list is computed again only when one of these parts or
 * the search changes, not when an overlay opens, for example.
 */
function useFoundThreads(search: string): readonly ChatThread[] {
  const threads = useChat((state) => state.threads);
  const host = useChat((state) => state.host);
  const currentUser = useChat((state) => state.currentUser);
  const users = useChat((state) => state.users);
  return useMemo(
    () => findThreads(listOwnThreads({ threads, host, currentUser }), search, { users, currentUser }),
    [threads, host, currentUser, users, search],
  );
}
