/*
 * Drives the whole chat through its props, as a host would, and checks the root's data attributes,
 * the toast and the callbacks. Calling `showChat` again within a test hands new props to the chat
 * that is already there, while `show(null)` takes it away first. `told` records both callbacks in
 * the order in which they arrive, and `isWide` decides what media queries answer. Both are reset
 * before each test.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { type ChatThread, emptyThread } from "../records/chatThread";
import type { QuorviChatAppProps } from "./chatHost";
import { resolveChatTheme } from "./chatTheme";
import QuorviChatApp from "./QuorviChatApp";

const show = prepareTestPage();
const users = ["ana", "luis", "eva"].map((id) => buildChatParticipant({ id, name: id }));
const findUser = (wanted: string) => users.find(({ id }) => id === wanted);
const now = new Date().toISOString();
const draftThread = (id: string, participants: string[]): ChatThread => ({
  ...emptyThread,
  id,
  participants,
  messages: [normalizeChatMessage({ id: `${id}-1`, senderId: "luis", text: `Hola de ${id}`, createdAt: now })],
  createdAt: now,
  updatedAt: now,
});
/**
 * With ana as the default person, `ours` is one she takes part in and `theirs` is one she may not
 * read.
 */
const threads = [draftThread("ours", ["ana", "luis"]), draftThread("theirs", ["luis", "eva"])];

let told: string[];
let isWide: boolean;

beforeEach(() => {
  told = [];
  isWide = true;
  // `matches` is a getter, so a change of `isWide` counts at the next read. Queries without
  // `min-width` don't match at all.
  vi.stubGlobal("matchMedia", (query: string) =>
    Object.defineProperty(new EventTarget(), "matches", { get: () => isWide && query.includes("min-width") }),
  );
});

const showChat = (props: QuorviChatAppProps = {}) =>
  show(
    <QuorviChatApp
      currentUser={findUser("ana")}
      users={users}
      threads={threads}
      onConversationStateChange={(isOpen) => told.push(isOpen ? "open" : "closed")}
      onActiveChatChange={({ threadId, chat }) => told.push(`${threadId} of ${chat.participants}`)}
      {...props}
    />,
  );
const rootState = () => find("[data-quorvi-chat-root='true']").dataset.quorviChatConversationOpen;
const toast = () => document.querySelector(".quorvi-top-banner")?.textContent;

const press = (key: string) =>
  act(() => void document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })));

test("a request waits for its conversation, and is answered once", () => {
  // The spaces around the id must not matter. The nonce decides whether a request is new: a copy
  // with nonce 1 opens nothing after Escape, while nonce 2 opens the same conversation again.
  const openThreadRequest = { nonce: 1, threadId: " ours " };
  showChat({ openThreadRequest, threads: [] });
  expect(rootState()).toBe("false");
  showChat({ openThreadRequest });
  expect(rootState()).toBe("true");
  expect(told).toContain("ours of ana,luis");
  press("Escape");
  expect(told.at(-1)).toBe("closed");
  showChat({ openThreadRequest: { ...openThreadRequest }, threads: [...threads] });
  expect(rootState()).toBe("false");
  showChat({ openThreadRequest: { ...openThreadRequest, nonce: 2 } });
  expect(rootState()).toBe("true");
});

test("a request that opened its conversation is over, also for whoever comes back to the chats later", () => {
  const openThreadRequest = { nonce: 1, threadId: "ours" };
  showChat({ openThreadRequest });
  expect(rootState()).toBe("true");
  show(null);
  // The chat starts with a new store here, so the memory of the answered request can't depend on
  // the old one.
  showChat({ openThreadRequest });
  expect(rootState()).toBe("false");
});

test("where both people began to write to each other, the open conversation goes on in the one that stays", () => {
  const begun = draftThread("begun", ["ana", "luis"]);
  showChat({ threads: [begun], openThreadRequest: { nonce: 1, threadId: "begun" } });
  // The same two people and messages come back under another id. The chat must follow to `first`
  // rather than close.
  showChat({ threads: [{ ...begun, id: "first" }] });
  expect([rootState(), told.at(-1)]).toEqual(["true", "first of ana,luis"]);
});

test("somebody else's notice shows whose conversation it is, and nothing of it", () => {
  showChat({ openThreadRequest: { nonce: 1, threadId: "theirs" } });
  expect([rootState(), toast(), told]).toEqual(["false", "Este chat es de luis y eva.", []]);
  expect(document.body.textContent).not.toContain("Hola de theirs");
});

test("a conversation with somebody who has left tells nothing of whether they are there", () => {
  const readHeader = () => find("[data-quorvi-chat-header-button='true']").textContent;
  showChat({ openThreadRequest: { nonce: 1, threadId: "ours" } });
  // The text runs together: the initial L, the name luis and the status Activo. Once luis is
  // missing from `users`, a general name stands in and the status is gone.
  expect(readHeader()).toBe("LluisActivo");
  showChat({ users: users.filter(({ id }) => id !== "luis") });
  expect(readHeader()).toBe("UUsuario");
});

test("the next person at the device finds nothing open, and whoever leaves a group no longer reads it", () => {
  const openThreadRequest = { nonce: 1, threadId: "ours" };
  showChat({ openThreadRequest });
  // Ana is no longer among the participants, so `getOpenThread` yields nothing although the
  // conversation still exists.
  showChat({ threads: [draftThread("ours", ["luis", "eva"])] });
  expect([rootState(), told.at(-1)]).toEqual(["false", "closed"]);
  showChat({ openThreadRequest: { ...openThreadRequest, nonce: 2 } });
  expect(rootState()).toBe("true");
  showChat({ currentUser: findUser("eva") });
  expect([rootState(), told.at(-1)]).toEqual(["false", "closed"]);
});

test("support finds the first conversation open on a wide screen, until it is closed", () => {
  isWide = false;
  showChat({ supportMode: true });
  expect(rootState()).toBe("false");
  isWide = true;
  // Another person gives a fresh chat, which opens the first conversation now that the screen is
  // wide.
  showChat({ supportMode: true, currentUser: findUser("eva") });
  expect(rootState()).toBe("true");
  press("Escape");
  // The new array alone must not open it again, since Escape has set `isClosedByUser`.
  showChat({ supportMode: true, currentUser: findUser("eva"), threads: [...threads] });
  expect(rootState()).toBe("false");
});

test("the conversation that is asked for opens in support too, and not the first", () => {
  showChat({ supportMode: true, openThreadRequest: { nonce: 1, threadId: "theirs" } });
  // Entries with " of " come from `onActiveChatChange`. A single one shows that the first
  // conversation wasn't reported even briefly.
  expect(told.filter((text) => text.includes(" of "))).toEqual(["theirs of luis,eva"]);
});

test("the intro is shown until it was read, and without a person there is no chat", () => {
  const intro = { introMessage: "Se borra a los 15 días.", introStorageKey: "chat-intro-test" };
  showChat(intro);
  expect(find("[role=dialog]").textContent).toContain("Bienvenido al modulo de chats");
  // Escape must leave the introduction open, or the button on the next line couldn't be found.
  press("Escape");
  click(findButton("Entendido"));
  expect(localStorage.getItem("chat-intro-test")).toBe("1");
  show(null);
  showChat(intro);
  expect(document.querySelector("[role=dialog]")).toBeNull();
  showChat({ currentUser: null });
  expect(document.body.textContent).toContain("Chat no disponible");
  localStorage.clear();
});

// An empty `themeContrast` asks for a fitting one: white on #0f766e, black on #fde047, and black
// for the name teal. An empty `themeColor` becomes black, and a given contrast is kept.
test.each([
  { themeColor: "#0f766e", themeContrast: "", theme: { primary: "#0f766e", contrast: "#ffffff" } },
  { themeColor: "#fde047", themeContrast: "", theme: { primary: "#fde047", contrast: "#000000" } },
  { themeColor: "teal", themeContrast: "", theme: { primary: "teal", contrast: "#000000" } },
  { themeColor: "", themeContrast: "#eeeeee", theme: { primary: "#000000", contrast: "#eeeeee" } },
])("own bubbles in $themeColor are written on in $theme.contrast", ({ theme, ...host }) => {
  expect(resolveChatTheme(host)).toEqual(theme);
});
