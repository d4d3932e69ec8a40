import type { ChatMessage } from "../records/chatMessage";

/** The messages that are currently rendered: those from position `from` up to, but without, `until`. */
export interface MessageRun {
  messages: readonly ChatMessage[];
  from: number;
  until: number;
}

const FIRST_COUNT = 30;
/**
 * The number of messages that are added while scrolling. It is small enough for a cheap phone to render them between
 * two frames.
 */
const STEP = 15;
/**
 * The largest number of rendered messages. While somebody scrolls on, those on the other side are removed, several
 * screens away.
 */
const MOST = 300;

export const showEnd = (messages: readonly ChatMessage[]): MessageRun => ({
  messages,
  from: Math.max(0, messages.length - FIRST_COUNT),
  until: messages.length,
});

export const isAtEnd = ({ messages, until }: MessageRun): boolean => until === messages.length;

export const showOlder = ({ messages, from, until }: MessageRun): MessageRun => {
  const first = Math.max(0, from - STEP);
  return { messages, from: first, until: Math.min(until, first + MOST) };
};

export const showNewer = ({ messages, from, until }: MessageRun): MessageRun => {
  const end = Math.min(messages.length, until + STEP);
  return { messages, from: Math.max(from, end - MOST), until: end };
};

/** Shows a message with others on both sides. Returns the same run when the message is already shown. */
export function showAround(run: MessageRun, id: string): MessageRun {
  const { messages, from, until } = run;
  const place = messages.findIndex((message) => message.id === id);
  if (place < 0 || (place >= from && place < until)) return run;
  const first = Math.max(0, place - FIRST_COUNT / 2);
  return { messages, from: first, until: Math.min(messages.length, first + FIRST_COUNT) };
}

/**
 * Takes over a new list of messages. It keeps showing the same ones, or goes to the last one if `goesToEnd` is true.
 */
export function takeMessages(run: MessageRun, messages: readonly ChatMessage[], goesToEnd: boolean): MessageRun {
  const { from, until } = run;
  const first = findFirst(run, messages);
  if (first < 0 || (goesToEnd && !isAtEnd(run))) return showEnd(messages);
  const end = isAtEnd(run) ? messages.length : Math.min(messages.length, first + until - from);
  return { messages, from: first, until: end };
}

/** Counts the messages after the given one. */
export function countSince(messages: readonly ChatMessage[], id: string | undefined): number {
  const place = messages.findLastIndex((message) => message.id === id);
  return place < 0 ? 0 : messages.length - 1 - place;
}

/** Finds the new position of the first rendered message. Usually nothing has changed before it. */
function findFirst({ messages: before, from, until }: MessageRun, messages: readonly ChatMessage[]): number {
  if (messages[from] && messages[from].id === before[from]?.id) return from;
  const places = new Map(messages.map(({ id }, place) => [id, place]));
  const kept = before.slice(from, until).find(({ id }) => places.has(id));
  return places.get(kept?.id ?? "") ?? -1;
}
