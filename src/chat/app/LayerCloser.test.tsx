/*
 * Exercises the ways of stepping back against a real store that has one open conversation and an
 * overlay of each kind: the controller's top layer, the `velmork:back` event, Escape, and a press
 * beside a menu. `beforeEach` builds a fresh store and page, so each test starts from the same
 * full stack. Most of the order checks step back until the conversation is gone and compare what
 * closed at each step.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { BackLayerProvider, useBackLayerContext } from "../../ui/backLayer/BackLayerProvider";
import type { BackLayerController } from "../../ui/backLayer/backLayerController";
import type { BackPressDetail } from "../../ui/backLayer/backNavigationController";
import { click, find, prepareTestPage } from "../../ui/controls/testing/testPage";
import { buildChatParticipant } from "../chatParticipant";
import { normalizeChatMessage } from "../records/chatMessage";
import { emptyThread } from "../records/chatThread";
import { defaultChatHost } from "./chatHost";
import { ChatContext, type ChatOverlays, type ChatStore, createChatStore, openThread } from "./chatState";
import { LayerCloser } from "./LayerCloser";

const show = prepareTestPage();
const ana = buildChatParticipant({ id: "ana" });
const message = normalizeChatMessage({ id: "m", senderId: "ana" });
const thread = { ...emptyThread, id: "t", participants: ["ana"], createdAt: "", updatedAt: "" };
/**
 * The type is the full `ChatOverlays`, not a partial one, so a new kind of overlay doesn't compile
 * until it is added here.
 */
const everything: ChatOverlays = {
  editMessage: message,
  reply: message,
  newChatModal: "direct",
  profile: { user: ana, isEditing: true },
  chatInfo: { tab: "media" },
  forwardedMessage: message,
  reactions: message,
  viewOnceImage: "data:,",
  selectableMessage: message,
  messageContextMenu: { message, x: 0, y: 0 },
  attachMenu: true,
  messageSearch: { query: "hola", position: 1 },
  messageDateSearch: { date: "" },
  activeChatMenu: true,
  mainMenu: true,
};

let store: ChatStore;
let layers: BackLayerController | undefined;
const onBack = vi.fn();

/**
 * Hands the provider's controller to the tests, which can't call a hook themselves.
 */
function ReadLayers() {
  layers = useBackLayerContext();
  return null;
}

beforeEach(() => {
  onBack.mockReset();
  store = createChatStore({ ...defaultChatHost, currentUser: ana, threads: [thread], onBack });
  openThread(store, "t");
  // Set after `openThread`, because changing the conversation drops `mainMenu` and `editMessage`
  // and replaces `reply` with the draft of the next one.
  store.setState({ overlays: everything });
  show(
    <BackLayerProvider>
      <ChatContext value={store}>
        <ReadLayers />
        <LayerCloser />
        <textarea />
        <button type="button">Beside</button>
        <div data-quorvi-context-menu="true">
          <button type="button">Inside</button>
        </div>
      </ChatContext>
    </BackLayerProvider>,
  );
});

/** Lists what each step back closes, until nothing is open. */
async function listClosed(stepBack: () => void): Promise<string[]> {
  // An entry joins the overlays that vanished in one step, in the key order of `everything`. A
  // step that removed none counts as the conversation when `openThreadId` became empty, and
  // otherwise as "nothing".
  const closed: string[] = [];
  while (store.getState().openThreadId) {
    const before = Object.keys(store.getState().overlays);
    await act(async () => stepBack());
    const { overlays, openThreadId } = store.getState();
    closed.push(before.filter((name) => !(name in overlays)).join("+") || (openThreadId ? "nothing" : "conversation"));
  }
  return closed;
}

/**
 * The order of `chatLayers`, with the overlays of one layer taken singly: `messageContextMenu` and
 * `selectableMessage` cost two steps here, but one when the back layers close them.
 */
const OFFERED = [
  "mainMenu activeChatMenu messageDateSearch messageSearch attachMenu messageContextMenu selectableMessage",
  "forwardedMessage viewOnceImage reactions chatInfo profile newChatModal reply editMessage",
].flatMap((names) => names.split(" "));

// Priority decides, from 870 for `newChatModal` down to 700 for the conversation. At equal
// priority the later entry of `chatLayers` is expected first, so `profile` precedes `chatInfo`
// (both 840) and `editMessage` precedes `reply` (both 770).
test("the phone's back button closes what lies highest", async () => {
  expect(await listClosed(() => layers?.closeTopLayer())).toEqual([
    "newChatModal",
    "viewOnceImage",
    "forwardedMessage",
    "reactions",
    "profile",
    "chatInfo",
    "selectableMessage+messageContextMenu",
    "messageDateSearch",
    "messageSearch",
    "attachMenu",
    "activeChatMenu",
    "mainMenu",
    "editMessage",
    "reply",
    "conversation",
  ]);
  expect(store.getState().isClosedByUser).toBe(true);
});

test("a press that no layer took is answered one by one, and left to the shell in the end", async () => {
  const handled: Partial<BackPressDetail>[] = [];
  const offer = () => {
    const detail: BackPressDetail = { handled: false };
    window.dispatchEvent(new CustomEvent("velmork:back", { detail }));
    handled.push(detail);
  };
  expect(await listClosed(offer)).toEqual([...OFFERED, "conversation"]);
  const taken = { handled: true, handledBy: "QuorviChatApp", decision: "closeLayer" };
  expect(handled.at(-1)).toEqual({ ...taken, layer: "activeConversation" });
  expect(handled[3]).toEqual({ ...taken, layer: "messageSearch" });
  // Nothing is open any more, so the detail must come back untouched.
  offer();
  expect(handled.at(-1)).toEqual({ handled: false });
});

/**
 * Tells whether the chat claimed the key. Without `cancelable` the result would be false in any
 * case, and without `bubbles` a bubbling listener on the window would hear nothing.
 */
const press = (target: EventTarget) => {
  const key = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
  target.dispatchEvent(key);
  return key.defaultPrevented;
};

test("Escape goes the same way, and then back to where the chat was opened", async () => {
  expect(await listClosed(() => press(document.body))).toEqual([...OFFERED, "conversation"]);
  expect(onBack).not.toHaveBeenCalled();
  press(document.body);
  expect(onBack).toHaveBeenCalledOnce();
});

test("Escape never takes the conversation from whoever is writing, nor does the shell hear of it", () => {
  const shell = vi.fn();
  window.addEventListener("keydown", shell);
  act(() => store.setState({ overlays: { reply: message } }));
  const field = find("textarea");
  act(() => void press(field));
  expect(store.getState().overlays).toEqual({});
  // The first press did reach the shell, because closing the reply doesn't stop the event. The
  // count for the second press has to start at zero.
  shell.mockReset();
  expect(press(field)).toBe(false);
  expect(store.getState().openThreadId).toBe("t");
  expect([shell, onBack].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  window.removeEventListener("keydown", shell);
});

test("a press beside the menus closes them and does nothing else", () => {
  const pointDown = (target: HTMLElement) =>
    act(
      () =>
        void target.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, cancelable: true, pointerId: -1 })),
    );
  const [beside, inside] = document.querySelectorAll("button") as unknown as [HTMLElement, HTMLElement];
  const pressed = vi.fn();
  beside.addEventListener("click", pressed);
  pointDown(inside);
  expect(store.getState().overlays).toHaveProperty("mainMenu");
  pointDown(beside);
  click(beside);
  // Four overlay names end in "Menu", the same ones that `MENUS` lists.
  const left = Object.keys(store.getState().overlays).filter((name) => name.endsWith("Menu"));
  expect([left, pressed.mock.calls]).toEqual([[], []]);
});

test("an answer that waits in a closed conversation costs no step back", () => {
  act(() => store.setState({ openThreadId: "", overlays: { reply: message } }));
  expect(layers?.getOpenLayers()).toEqual([]);
});
