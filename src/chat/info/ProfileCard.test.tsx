/*
 * Tests the profile card with a real chat store and a simulated host. Each card gets a new store,
 * and the tests then press its buttons and compare the page, the store and the calls to the host.
 * They cover a successful save, a failed one, and the way from somebody else's card to a
 * conversation.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { defaultChatHost, type QuorviChatAppProps } from "../app/chatHost";
import { ChatContext, type ChatStore, createChatStore, openOverlay } from "../app/chatState";
import { buildChatParticipant } from "../chatParticipant";
import { ProfileCard } from "./ProfileCard";

const show = prepareTestPage();
const ana = buildChatParticipant({ id: "ana", name: "Ana", bio: "Hola", phone: "300 123" });
const luis = buildChatParticipant({ id: "luis", name: "Luis" });

beforeEach(() => {
  // Answers every media query with no match. Being an `EventTarget`, the result also accepts
  // listeners.
  vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
});

/**
 * `host` is spread last, so a test can replace any default. Ana is always the current user;
 * passing another person shows a card that isn't one's own.
 */
function showCard(user: typeof ana, host: QuorviChatAppProps = {}): ChatStore {
  const store = createChatStore({ ...defaultChatHost, currentUser: ana, users: [ana, luis], ...host });
  show(
    <ChatContext value={store}>
      <ProfileCard />
    </ChatContext>,
  );
  act(() => openOverlay(store, "profile", { user, isEditing: false }));
  return store;
}
const body = () => find("[data-quorvi-chat-profile-body='true']").textContent;

test("whoever changes only their greeting keeps their number", async () => {
  const onUpdateCurrentUser = vi.fn(async () => {});
  // With phone editing off there is no input, yet the number has to reach the host along with the
  // greeting, as the form submits both.
  const store = showCard(ana, { onUpdateCurrentUser, features: { enablePhoneEditing: false } });
  click(findButton("Editar perfil"));
  expect(document.querySelector("input")).toBeNull();
  insert(find("textarea"), "¡Bien! ");
  await act(async () => findButton("Guardar cambios").click());
  expect(onUpdateCurrentUser).toHaveBeenCalledWith({ phone: "300 123", bio: "¡Bien! Hola" });
  // The text runs together in page order: the avatar's "A", the name, the role "Perfil", then each
  // label with its value.
  expect(body()).toBe("AAnaPerfilSaludo¡Bien! HolaTeléfono300 123");
  expect(store.getState()).toMatchObject({ toast: "Perfil actualizado", currentUser: { bio: "¡Bien! Hola" } });
});

test("what couldn't be saved stays in its field", async () => {
  // The failed save is logged on purpose, which would otherwise clutter the test output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const store = showCard(ana, { onUpdateCurrentUser: () => Promise.reject(new Error("offline")) });
  click(findButton("Editar perfil"));
  insert(find("textarea"), "¡");
  await act(async () => findButton("Guardar cambios").click());
  expect(find<HTMLTextAreaElement>("textarea").value).toBe("¡Hola");
  expect(store.getState()).toMatchObject({ toast: "No se pudo guardar el perfil", currentUser: { bio: "Hola" } });
});

test("another person's card leads to the conversation with them, where new ones may begin", async () => {
  const store = showCard(luis);
  // Luis has neither greeting nor number, so both substitute texts appear.
  expect(body()).toContain("Sin saludo.TeléfonoSin número.");
  expect(document.querySelector("[aria-label='Editar perfil']")).toBeNull();
  await act(async () => findButton("Enviar mensaje").click());
  expect(store.getState()).toMatchObject({ overlays: {}, threads: [{ participants: ["ana", "luis"] }] });
  // The second card has a store of its own, in which the host doesn't allow new chats.
  // `findButton` throws when there is no such button.
  showCard(luis, { enableNewChats: false });
  expect(() => findButton("Enviar mensaje")).toThrow();
});
