/*
 * Checks the window of rendered messages with a conversation of 1,000, comparing the ids of the
 * first and last one shown.
 */
import { expect, test } from "vitest";
import { type ChatMessage, normalizeChatMessage } from "../records/chatMessage";
import { type MessageRun, showAround, showEnd, showNewer, showOlder, takeMessages } from "./messageRun";

/**
 * Ids follow the absolute number, so `talk(300, 1_000)` shares its ids with the full list although
 * every position has shifted by 300.
 */
const talk = (from: number, until: number): ChatMessage[] =>
  Array.from({ length: until - from }, (_, place) =>
    normalizeChatMessage({ id: `m${from + place}`, createdAt: "2026-03-05" }),
  );

const list = talk(0, 1_000);
/**
 * `until` is exclusive, hence the `- 1`. An empty run gives undefined twice.
 */
const describe = ({ messages, from, until }: MessageRun) => [messages[from]?.id, messages[until - 1]?.id];
/** The person is reading in the middle of the conversation. */
const middle = showAround(showEnd(list), "m500");

test("a long conversation begins with its end, and goes on both ways without holding all of it", () => {
  expect(describe(showEnd(list))).toEqual(["m970", "m999"]);
  expect(describe(middle)).toEqual(["m485", "m514"]);
  expect(showAround(middle, "m486")).toBe(middle);
  expect(showAround(middle, "gone")).toBe(middle);
  // Forty steps of 15 cover 600 messages, enough to reach either end from the middle. Going up
  // stops at 0 and cuts the lower side to 300, which leaves m0 to m299.
  const goOn = (step: (run: MessageRun) => MessageRun) =>
    Array(40)
      .fill(step)
      .reduce((run, next) => next(run), middle);
  expect(describe(goOn(showOlder))).toEqual(["m0", "m299"]);
  expect(describe(goOn(showNewer))).toEqual(["m700", "m999"]);
});

// A run at its end grows with a new message, while one in the middle keeps its 30. If m485 to m489
// are gone, it starts at the first one left, m490, and ends at m519.
test.each([
  { what: "a new one comes at the end", run: showEnd(list), messages: talk(0, 1_001), shown: ["m970", "m1000"] },
  {
    what: "somebody writes while they read further up",
    run: middle,
    messages: talk(0, 1_001),
    goesToEnd: true,
    shown: ["m971", "m1000"],
  },
  { what: "others write meanwhile", run: middle, messages: talk(0, 1_001), shown: ["m485", "m514"] },
  { what: "old ones are gone", run: middle, messages: talk(300, 1_000), shown: ["m485", "m514"] },
  { what: "some that were shown are gone", run: middle, messages: talk(490, 1_000), shown: ["m490", "m519"] },
  { what: "none of those that were shown is left", run: middle, messages: talk(600, 1_000), shown: ["m970", "m999"] },
  { what: "the first ones come", run: showEnd([]), messages: talk(0, 2), shown: ["m0", "m1"] },
  { what: "nothing is left", run: middle, messages: [], shown: [undefined, undefined] },
])("when $what, $shown are shown", ({ run, messages, goesToEnd = false, shown }) => {
  expect(describe(takeMessages(run, messages, goesToEnd))).toEqual(shown);
});
