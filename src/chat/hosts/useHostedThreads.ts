import { useEffect, useLayoutEffect, useMemo, useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import type { ChatThread } from "../records/chatThread";
import { followUnsentChanges, layUnsentChanges } from "../sync/unsentChanges";
import { useUnsentChanges } from "../sync/unsentList";
import { type ChatWriter, saveThreads } from "./saveThreads";

interface HostedThreads {
  threads: readonly ChatThread[];
  /**
   * Saves and sends what the person has done since the current conversations. Resolves to false when there is nothing
   * to save.
   */
  save(threads: readonly ChatThread[]): Promise<boolean>;
}

/** Returns the cloud's conversations, last changed at `copiedAt`, with this device's unsent changes. */
export function useHostedThreads(stored: readonly ChatThread[], copiedAt: string, writer: ChatWriter): HostedThreads {
  const { kind, storeId } = writer;
  const unsent = useUnsentChanges(
    useShallow(({ changes }) => changes.filter((change) => change.kind === kind && change.storeId === storeId)),
  );
  useEffect(() => followUnsentChanges(storeId), [storeId]);
  const threads = useMemo(() => layUnsentChanges(stored, unsent, copiedAt), [stored, unsent, copiedAt]);
  // The person can make several changes between two renders. This reference ensures that each is saved only once.
  const known = useRef(threads);
  useLayoutEffect(() => {
    known.current = threads;
  }, [threads]);
  const save = (changed: readonly ChatThread[]) => {
    const before = known.current;
    known.current = changed;
    return saveThreads(writer, before, changed);
  };
  return { threads, save };
}
