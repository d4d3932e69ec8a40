/*
 * Checks through tables of readers on which side a message belongs and whether its author is
 * named.
 */
import { expect, test } from "vitest";
import { isOwnSide, showsAuthors } from "./isOwnSide";

// With support, only being `developer` or not matters: for luis and ana both comparisons are
// false, hence equal, so they share a side. Without support the ids themselves must match.
test.each([
  { senderId: "ana", userId: "ana", isSupport: false, isOwn: true },
  { senderId: "luis", userId: "ana", isSupport: false, isOwn: false },
  { senderId: "luis", userId: "ana", isSupport: true, isOwn: true },
  { senderId: "developer", userId: "ana", isSupport: true, isOwn: false },
  { senderId: "luis", userId: "developer", isSupport: true, isOwn: false },
  { senderId: "developer", userId: "developer", isSupport: true, isOwn: true },
])("what $senderId wrote is on the side of $userId: $isOwn (support: $isSupport)", ({ senderId, isOwn, ...reader }) => {
  expect(isOwnSide(senderId, reader)).toBe(isOwn);
});

// `as const` keeps `type` a literal, which `showsAuthors` requires instead of any string.
test.each([
  { type: "group", userId: "ana", isSupport: false, isNamed: true },
  { type: "direct", userId: "ana", isSupport: false, isNamed: false },
  { type: "direct", userId: "ana", isSupport: true, isNamed: false },
  { type: "direct", userId: "developer", isSupport: true, isNamed: true },
] as const)("$userId reads who wrote each message of a $type chat: $isNamed (support: $isSupport)", (chat) => {
  expect(showsAuthors(chat.type, chat)).toBe(chat.isNamed);
});
