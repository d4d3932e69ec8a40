import { useEffect, useLayoutEffect, useMemo, useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import type { ChatThread } from "../records/chatThread";
import { followUnsentChanges, layUnsentChanges } from "../sync/unsentChanges";
import { useUnsentChanges } from "../sync/unsentList";
import { type ChatWriter, saveThreads } from "./saveThreads";

interface HostedThreads {
  threads: readonly ChatThread[];
  /** Keeps what the person did since these conversations, and sends it. False when there was nothing to keep. */
  save(threads: readonly ChatThread[]): Promise<boolean>;
}

/** The cloud's conversations, last changed at that time, with what this device has for them. */
export function useHostedThreads(stored: readonly ChatThread[], copiedAt: string, writer: ChatWriter): HostedThreads {
  const { kind, storeId } = writer;
  const unsent = useUnsentChanges(
    useShallow(({ changes }) => changes.filter((change) => change.kind === kind && change.storeId === storeId)),
  );
  useEffect(() => followUnsentChanges(storeId), [storeId]);
  const threads = useMemo(() => layUnsentChanges(stored, unsent, copiedAt), [stored, unsent, copiedAt]);
  // Between two drawings the person can do several things, each of which is kept once.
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
