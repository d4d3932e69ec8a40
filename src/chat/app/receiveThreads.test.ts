/*
 * Checks what a host's new list of conversations becomes before it is shown, by passing plain
 * records through receiveThreads together with the list that was on screen. The small builders
 * produce messages and conversations whose ages count back from one frozen moment, and most
 * results are reduced to strings of ids. The first group covers what retention removes, the later
 * tests the merging of the person's own recent work and the reuse of unchanged objects. The person
 * at the device is "ana" throughout.
 */
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { compareCloudTime } from "../../core/backend/cloudTime";
import { buildChatParticipant } from "../chatParticipant";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import { type ChatHost, defaultChatHost } from "./chatHost";
import { receiveThreads } from "./receiveThreads";

const NOW = Date.parse("2026-03-20T15:00:00.000Z");
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
/**
 * A negative age gives a time in the future, as ago(-DAY_MS) does for a conversation that is kept
 * until tomorrow.
 */
const ago = (ms: number) => new Date(NOW - ms).toISOString();

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

/**
 * The text equals the id, so an expected lastMessage of "own" names the message it came from.
 */
const write = (id: string, senderId: string, agoMs: number, more: Partial<ChatMessage> = {}): ChatMessage =>
  normalizeChatMessage({ id, senderId, text: id, createdAt: ago(agoMs), ...more });

function draftThread(id: string, messages: ChatMessage[] = [], more: Partial<ChatThread> = {}): ChatThread {
  // The last message sets updatedAt, so messages must be passed oldest first. An empty
  // conversation counts as 30 days old, which keeps it out of the two minutes for recent work
  // unless a test overrides the time.
  const times = { createdAt: ago(30 * DAY_MS), updatedAt: messages.at(-1)?.createdAt ?? ago(30 * DAY_MS) };
  return { ...emptyThread, id, participants: ["ana", "luis"], messages, ...times, ...more };
}

const host: ChatHost = { ...defaultChatHost, currentUser: buildChatParticipant({ id: "ana" }) };
const receive = (threads: ChatThread[], shown: readonly ChatThread[] = [], more: Partial<ChatHost> = {}) =>
  receiveThreads({ ...host, ...more, threads }, shown);

/**
 * Sets the device's clock ahead. The difference is recognised because the cloud and the device give different times for
 * the end of the session.
 */
function setCalendarAhead(ms: number): void {
  // Only the middle part of the token has content. Its exp is in seconds and lies ms before NOW,
  // while expirationTime says NOW, so the device seems ahead by exactly that difference.
  const accessToken = `.${btoa(JSON.stringify({ exp: (NOW - ms) / 1000 }))}.`;
  compareCloudTime({ toJSON: () => ({ stsTokenManager: { accessToken, expirationTime: NOW } }) });
}
const listIds = (threads: readonly ChatThread[]) =>
  threads.map(({ id, messages }) => [id, ...messages.map((message) => message.id)].join(" "));

describe("what is too old goes", () => {
  const old = write("old", "luis", 16 * DAY_MS);
  // The two ages, 16 and 14 days, lie on either side of the default host's limit.
  const isOld = [old, write("new", "luis", 14 * DAY_MS)];
  test.each([
    { what: "a message of 16 days", thread: draftThread("t", isOld), left: "t new" },
    { what: "one without a readable time", thread: draftThread("t", [{ ...old, createdAt: "ayer" }]), left: "t" },
    { what: "but not a saved one", thread: draftThread("t", [{ ...old, savedBy: ["luis"] }]), left: "t old" },
    {
      what: "nor one that anybody pinned",
      thread: draftThread("t", isOld, { pinnedBy: { eva: ["old"] } }),
      left: "t old new",
    },
    {
      what: "nor one saved before it was noted who did",
      thread: draftThread("t", [{ ...old, saved: true }]),
      left: "t old",
    },
    { what: "nor one pinned then", thread: draftThread("t", [old], { pinnedMessageIds: ["old"] }), left: "t old" },
    { what: "nor a kept conversation", thread: draftThread("t", isOld, { preserved: true }), left: "t old new" },
    {
      what: "nor one kept until later",
      thread: draftThread("t", isOld, { retainedUntil: ago(-DAY_MS) }),
      left: "t old new",
    },
    {
      what: "as it does once that is over",
      thread: draftThread("t", isOld, { retainedUntil: ago(DAY_MS) }),
      left: "t new",
    },
  ])("$what", ({ thread, left }) => {
    expect(listIds(receive([thread]))).toEqual([left]);
  });

  test("by the cloud's clock: a phone whose calendar is a month ahead empties no chat", () => {
    setCalendarAhead(30 * DAY_MS);
    // The measured difference outlasts the test, so it is set back to zero for those that follow.
    onTestFinished(() => setCalendarAhead(0));
    // The cloud's present is 30 days before NOW, which makes a message from 31 days before NOW one
    // day old.
    expect(listIds(receive([draftThread("t", [write("yesterday", "luis", 31 * DAY_MS)])]))).toEqual(["t yesterday"]);
  });

  test("unless the chat keeps everything", () => {
    const kept = [{ permanentHistory: true }, { retentionDays: 0 }].map((more) =>
      receive([draftThread("t", isOld)], [], more),
    );
    expect(kept.map(listIds)).toEqual([["t old new"], ["t old new"]]);
  });
});

test("what a person wrote in the last two minutes stays on their screen, in its place", () => {
  const first = write("first", "luis", 5 * MINUTE_MS);
  const own = write("own", "ana", MINUTE_MS);
  const answer = write("answer", "luis", MINUTE_MS / 2);
  // Only "own" qualifies: "lost" is recent but by luis, and "late" is by ana but three minutes
  // old, beyond the limit of 120 seconds.
  const shown = [draftThread("t", [first, write("lost", "luis", MINUTE_MS), write("late", "ana", 3 * MINUTE_MS), own])];
  expect(receive([draftThread("t", [first])], shown)).toMatchObject([{ lastMessage: "own", updatedAt: own.createdAt }]);
  // The answer is 30 seconds old and "own" is 60, so the restored message goes between the two
  // received ones instead of at the end.
  expect(listIds(receive([draftThread("t", [first, answer])], shown))).toEqual(["t first own answer"]);
});

test("so does a conversation that was begun there", () => {
  // It has no messages, so its updatedAt of one minute ago is all that keeps it.
  const begun = draftThread("begun", [], { participants: ["ana", "eva"], updatedAt: ago(MINUTE_MS) });
  const gone = draftThread("gone", [write("m", "rosa", 3 * MINUTE_MS)], { participants: ["ana", "rosa"] });
  expect(listIds(receive([draftThread("old")], [begun, gone]))).toEqual(["begun", "old"]);
});

test("of a conversation that both people began, one is left, with what each wrote", () => {
  // The host lacks this id but has "first" between the same two people. The shown conversation
  // takes over that id, and its message is then merged there.
  const begun = draftThread("begun", [write("own", "ana", MINUTE_MS)]);
  const first = draftThread("first", [write("answer", "luis", MINUTE_MS / 2)]);
  expect(listIds(receive([first], [begun]))).toEqual(["first own answer"]);
});

test("what a new list repeats stays the same object, and is drawn no second time", () => {
  const messages = ["a", "b", "c"].map((id, place) =>
    write(id, "luis", (9 - place) * MINUTE_MS, { fileUrl: "data:,photo" }),
  );
  const shown = receive([draftThread("t", messages), draftThread("other", [write("d", "luis", DAY_MS)])]);
  // The clone has equal content but no shared objects, so toBe passes only if the old list itself
  // is returned.
  expect(receive(structuredClone([...shown]), shown)).toBe(shown);

  const [thread, other] = structuredClone([...shown]) as [ChatThread, ChatThread];
  const changed = thread.messages.map((message) => (message.id === "b" ? { ...message, edited: true } : message));
  const now = receive([{ ...thread, messages: changed }, other], shown);
  expect(now[1]).toBe(shown[1]);
  // Only "b" differs, so its neighbours keep their identity although their conversation is a new
  // object.
  expect(now[0]?.messages.map((message, place) => message === shown[0]?.messages[place])).toEqual([true, false, true]);
});
