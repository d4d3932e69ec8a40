/*
 * Sets up a sale in which carts have already been saved on the device and in the cloud, then lets
 * a switch turn the same person from cashier into seller. The store is created once with those
 * carts, while the role travels in the shell and changes on each flip. Buttons open the lists by
 * writing a dialog name into the store, and the dialogs rendered beside the section share that
 * store through the provider.
 */
import { useState } from "react";
import type { TeamProfile } from "../src/core/rules/profiles";
import { ChargeButton } from "../src/pos/cart/ChargeButton";
import { SaleDialogs } from "../src/pos/SaleDialogs";
import { createPosSaleStore } from "../src/pos/sale/posSaleState";
import type { SavedCart } from "../src/pos/savedCarts/savedCart";
import { PosSaleProvider, usePosStores } from "../src/pos/state/PosSaleProvider";
import { createTestShell } from "../src/pos/testing/posShell";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviSwitch } from "../src/ui/controls/QuorviToggles";
import { Section } from "./Section";

const panela = { id: "panela", productId: "panela", name: "Panela 500 g", price: 3_900, cost: 2_800 };
/**
 * The role is left out on purpose and added during rendering, because it depends on the switch.
 * The type keeps this constant from being used as a complete profile.
 */
const LUZ: Omit<TeamProfile, "role"> = { id: "luz", storeId: "store", name: "Luz" };

/**
 * Builds a cart with a single line that belongs to Luz, whose id must match the profile above. The
 * id is put behind a fixed prefix: "table" becomes "local-saved-cart-table".
 */
function describeCart(id: string, name: string, quantity: number): SavedCart {
  // The cast means that the compiler does not fully check the line against the type of cart items,
  // so a change to that type may go unnoticed here.
  const cartItems = [{ ...panela, quantity }] as SavedCart["cartItems"];
  return { id: `local-saved-cart-${id}`, storeId: "store", profileId: "luz", profileName: "Luz", name, cartItems };
}

const saved = describeCart("table", "Mesa De La Ventana", 2);
/**
 * The long name and a quantity of 240, worth 240 × 3,900 = 936,000, take up more room in a list
 * than the other cart does.
 */
const sent = { ...describeCart("sent", "Enviado a caja - Restaurante El Buen Sabor", 240), sentToCashier: true };

/** Saving and reopening carts, for people who charge and for sellers who hand carts over to them. */
export function SavedCarts() {
  const [isSeller, setIsSeller] = useState(false);
  const [notice, setNotice] = useState("");
  // The open cart has 3 units while the saved cart it was loaded from has 2, so it starts out with
  // a change that is not saved yet. The sent cart is in both lists under one id, with the device
  // copy marked as synced, so the same cart is known from two places.
  const [sale] = useState(() =>
    createPosSaleStore({
      cart: [{ ...panela, quantity: 3 }],
      loadedSavedCartId: saved.id,
      deviceSavedCarts: [saved, { ...sent, cloudSynced: true }],
      cloudSavedCarts: [sent],
    }),
  );
  // Role and seller mode change together, so the two never contradict each other. The carts stay
  // as they were, since the store is not created again.
  const shell = createTestShell({
    settings: { selectedProfile: { ...LUZ, role: isSeller ? "seller" : "sales" }, sellerMode: isSeller },
    actions: { showNotification: setNotice },
  });
  return (
    <PosSaleProvider sale={sale} shell={shell}>
      <Section title="Pedidos guardados">
        <QuorviSwitch
          label="Vende para caja"
          checked={isSeller}
          onChange={({ target }) => setIsSeller(target.checked)}
        />
        <div className="max-w-sm">
          <ChargeButton />
        </div>
        <Lists isSeller={isSeller} />
        <output aria-label="Aviso del pedido guardado" className="text-muted">
          {notice}
        </output>
      </Section>
      <SaleDialogs />
    </PosSaleProvider>
  );
}

/**
 * Reads the store through the provider, so it must be rendered inside of it. Sellers get a single
 * button under another label; the received carts are offered just to those who charge.
 */
function Lists({ isSeller }: { isSeller: boolean }) {
  const { sale } = usePosStores();
  return (
    <div className="flex flex-wrap gap-2">
      <QuorviSecondaryButton onClick={() => sale.setState({ dialog: "saved-carts" })}>
        {isSeller ? "Ver enviados a caja" : "Ver guardados"}
      </QuorviSecondaryButton>
      {!isSeller && (
        <QuorviSecondaryButton onClick={() => sale.setState({ dialog: "received-carts" })}>
          Ver recibidos
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
