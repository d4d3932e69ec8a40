import { act } from "react";
import { expect, test, vi } from "vitest";
import type { TeamProfile } from "../../../core/rules/profiles";
import { loadCartDraft, saveCartDraft } from "../../../pos/storage/cartDraft";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../state/collections";
import { type InviteSession, useInvite } from "../../state/invite";
import { useSession } from "../../state/session";

// The test page's browser knows no widths, and scrolls nothing.
vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
Element.prototype.scrollIntoView = () => {};
vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { default: PosTab } = await import("./PosTab");

const show = prepareTestPage();
const luz: TeamProfile = { id: "luz", name: "Luz", role: "sales", storeId: "shop" };

/** Luz works on a device of her own, which the store has let in. */
function letLuzIn(): void {
  mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina" }]);
  mergeRowsIntoState("profiles", [luz]);
  useSession.setState({
    activeStoreId: "shop",
    selectedProfile: luz,
    authUser: { uid: "nameless", email: null, displayName: null, isAnonymous: true },
  });
  useInvite.setState({ session: { ownerUid: "ana", profileId: "luz" } as InviteSession });
}

test("an invited device takes over the sale that earlier versions kept for its nameless account", () => {
  letLuzIn();
  saveCartDraft("nameless:shop:luz", { cart: [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }] });

  show(<PosTab />);
  expect(find('[aria-label="Carrito"]').textContent).toContain("Café");
  expect(loadCartDraft("nameless:shop:luz")).toBeNull();
});

test("who may not read buyers' orders is told so, with a connection or without, and not that there are none", async () => {
  letLuzIn();
  useSession.setState({ isOnline: false });
  show(<PosTab />);
  click(find("[data-quorvi-pos-lists-button]"));
  const entries = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];
  click(entries.find(({ textContent }) => textContent === "Pedidos por catálogo y formulario") ?? document.body);
  const readInbox = () => find('[role="dialog"]').textContent;
  await expect.poll(readInbox).toContain("Tu perfil no ve los pedidos del catálogo.");
  expect(() => findButton("Actualizar")).toThrow();

  act(() => useSession.setState({ selectedProfile: { ...luz, permissions: ["orders"] } }));
  expect(readInbox()).toContain("Sin conexión.");
  expect(findButton("Actualizar").disabled).toBe(true);
});
