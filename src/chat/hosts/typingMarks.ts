import { useEffect, useMemo, useState } from "react";
import { accountDoc } from "../../core/backend/accountPaths";
import { getCloudTime } from "../../core/backend/cloudTime";
import { setNow } from "../../core/backend/writeNow";
import { toText } from "../../core/rules/text";
import { toChatTime } from "../records/chatMessage";
import type { ChatThread } from "../records/chatThread";

/**
 * Tells that somebody is typing. Each person has a small record of their own beside the store's chats, so that typing
 * doesn't send whole conversations. These records aren't queued, and expire in case the device stops working.
 */
interface TypingMark {
  id: string;
  storeId: string;
  typingPersonId: string;
  /** The id of the conversation. Empty once the person has stopped typing. */
  threadId: string;
  updatedAt: string;
}

type StoredMark = Partial<Record<keyof TypingMark, unknown>>;

interface Typist {
  storeId: string;
  personId: string;
}

const RENEWED_AFTER_MS = 20_000;
const ENDS_AFTER_MS = 30_000;

/** Tells the store's other devices in which conversation the person is typing, as long as they do. */
export function useOwnTyping({ storeId, personId }: Typist): [threadId: string, setThreadId: (id: string) => void] {
  const [threadId, setThreadId] = useState("");
  useEffect(() => {
    if (!threadId) return;
    const write = (shownId: string) => void writeMark({ storeId, personId }, shownId).catch(() => {});
    write(threadId);
    const renewal = setInterval(write, RENEWED_AFTER_MS, threadId);
    return () => {
      clearInterval(renewal);
      write("");
    };
  }, [threadId, storeId, personId]);
  return [threadId, setThreadId];
}

export function writeMark({ storeId, personId }: Typist, threadId: string): Promise<void> {
  const id = `typing_${storeId}_${personId}`;
  const mark: TypingMark = { id, storeId, typingPersonId: personId, threadId, updatedAt: getCloudTime() };
  return setNow(accountDoc("internal_chats", id), mark);
}

interface Writing {
  threadId: string;
  personId: string;
}

/**
 * Returns who else is typing, without expired records. The list stays the same object as long as its content doesn't
 * change.
 */
export function useOthersTyping(rows: readonly StoredMark[], ownId: string): readonly Writing[] {
  const [time, setTime] = useState(() => Date.parse(getCloudTime()));
  const marks = rows.flatMap((row) => {
    const [threadId, personId] = [toText(row.threadId), toText(row.typingPersonId)];
    const end = toChatTime(toText(row.updatedAt)) + ENDS_AFTER_MS;
    return threadId && personId && personId !== ownId && end > time ? [{ threadId, personId, end }] : [];
  });
  const nextEnd = Math.min(...marks.map(({ end }) => end));
  useEffect(() => {
    if (!Number.isFinite(nextEnd)) return;
    const timer = setTimeout(setTime, nextEnd - Date.parse(getCloudTime()), nextEnd);
    return () => clearTimeout(timer);
  }, [nextEnd]);
  const text = JSON.stringify(marks.map(({ threadId, personId }) => ({ threadId, personId })));
  return useMemo(() => JSON.parse(text) as Writing[], [text]);
}

export const showTyping = (threads: readonly ChatThread[], writing: readonly Writing[]): readonly ChatThread[] =>
  threads.map((thread) => {
    const typingBy = writing.filter(({ threadId }) => threadId === thread.id).map(({ personId }) => personId);
    return typingBy.length ? { ...thread, typingBy } : thread;
  });

/** Returns the id of the conversation in which the person is typing, as the chat reports it. */
export const findOwnTyping = (threads: readonly ChatThread[], personId: string): string =>
  threads.find(({ typingBy }) => typingBy.includes(personId))?.id ?? "";
