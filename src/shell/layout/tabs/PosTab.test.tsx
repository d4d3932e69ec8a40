import { expect, test, vi } from "vitest";
import { loadCartDraft, saveCartDraft } from "../../../pos/storage/cartDraft";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { mergeRowsIntoState } from "../../state/collections";
import { type InviteSession, useInvite } from "../../state/invite";
import { useSession } from "../../state/session";

// The test page's browser knows no widths, and scrolls nothing.
vi.stubGlobal("matchMedia", () => Object.assign(new EventTarget(), { matches: false }));
Element.prototype.scrollIntoView = () => {};
vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));
const { default: PosTab } = await import("./PosTab");

const show = prepareTestPage();

test("an invited device takes over the sale that earlier versions kept for its nameless account", () => {
  const luz = { id: "luz", name: "Luz", role: "sales", storeId: "shop" } as const;
  mergeRowsIntoState("stores", [{ id: "shop", name: "La Esquina" }]);
  mergeRowsIntoState("profiles", [luz]);
  useSession.setState({
    activeStoreId: "shop",
    selectedProfile: luz,
    authUser: { uid: "nameless", email: null, displayName: null, isAnonymous: true },
  });
  useInvite.setState({ session: { ownerUid: "ana", profileId: "luz" } as InviteSession });
  saveCartDraft("nameless:shop:luz", { cart: [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }] });

  show(<PosTab />);
  expect(find('[aria-label="Carrito"]').textContent).toContain("Café");
  expect(loadCartDraft("nameless:shop:luz")).toBeNull();
});
