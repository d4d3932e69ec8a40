import { expect, test } from "vitest";
import { isOwnSide } from "./isOwnSide";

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
