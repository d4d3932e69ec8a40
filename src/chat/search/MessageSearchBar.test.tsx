/*
 * Checks that asking for the message search while it is already open leads back to the first hit.
 * The test mounts the bar on a store with one thread, writes the query straight into the overlays,
 * steps to the second hit, takes the focus away and asks again. Changes to the store run inside
 * act, so the page is rendered before it is read.
 */
import { act } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { defaultChatHost } from "../app/chatHost";
import { ChatContext, createChatStore, openThread } from "../app/chatState";
import { buildChatParticipant } from "../chatParticipant";
import { openMessageSearch } from "../conversation/ConversationMenu";
import { normalizeChatMessage } from "../records/chatMessage";
import { emptyThread } from "../records/chatThread";
import { MessageSearchBar } from "./MessageSearchBar";

const show = prepareTestPage();

test("whoever asks for the search again finds it at its first hit, ready to type on", async () => {
  // The ids become m0, m1 and m2. Accents and capitals don't count, so "cafe" finds the first two.
  const messages = ["Café", "cafe", "té"].map((text, place) => normalizeChatMessage({ id: `m${place}`, text }));
  const now = new Date().toISOString();
  const thread = { ...emptyThread, id: "t", participants: ["ana"], messages, createdAt: now, updatedAt: now };
  const store = createChatStore({
    ...defaultChatHost,
    currentUser: buildChatParticipant({ id: "ana" }),
    threads: [thread],
  });
  openThread(store, "t");
  show(
    <ChatContext value={store}>
      <MessageSearchBar />
    </ChatContext>,
  );
  const ask = () =>
    act(async () => {
      openMessageSearch(store);
      await new Promise(requestAnimationFrame);
    });
  await ask();
  act(() =>
    store.setState(({ overlays }) => ({ overlays: { ...overlays, messageSearch: { query: "cafe", position: 0 } } })),
  );
  act(() => void find("input").dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true })));
  expect(store.getState().highlighted?.id).toBe("m0");
  click(findButton("Resultado siguiente"));
  expect(find("output").textContent).toBe("2/2");
  // If the field kept the focus, the last check couldn't tell whether asking again brings it back.
  find("input").blur();
  await ask();
  expect([find("output").textContent, document.activeElement]).toEqual(["1/2", find("input")]);
});
