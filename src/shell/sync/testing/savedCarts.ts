import { createPosSaleStore } from "../../../pos/sale/posSaleState";
import { showDeviceSavedCarts } from "../../../pos/savedCarts/knownSavedCarts";
import { loadSavedCartIntoCart } from "../../../pos/savedCarts/loadSavedCart";
import { refreshCloudSavedCarts } from "../../../pos/savedCarts/refreshSavedCarts";
import { saveCartAsSavedCart } from "../../../pos/savedCarts/saveCartAsSavedCart";
import { listSavedCarts } from "../../../pos/savedCarts/savedCartLists";
import { useCollections } from "../../state/collections";
import { charge, openTill, ringUp, type Unit } from "./counter";

/** Carts that are put aside, and charged later on any device. */

function openList() {
  const stores = { sale: createPosSaleStore(), shell: openTill({}) };
  showDeviceSavedCarts(stores);
  return stores;
}

export async function putAside(units: readonly Unit[]): Promise<boolean> {
  const stores = openList();
  ringUp(stores.sale, units, useCollections.getState().inventory);
  return saveCartAsSavedCart(stores);
}

/** Puts more into the first cart of the list, which is read again with a network. */
export async function addToSavedCart(units: readonly Unit[]): Promise<boolean> {
  const stores = await loadFirstCart();
  return (
    stores !== undefined &&
    ringUp(stores.sale, units, useCollections.getState().inventory) &&
    saveCartAsSavedCart(stores, { updateLoadedSavedCart: true })
  );
}

/** Charges the first cart of the list, which is read again with a network. Gives what the person hears. */
export async function chargeSavedCart(): Promise<string> {
  const stores = await loadFirstCart();
  return stores ? (await charge(stores.sale)).notice : "there is none";
}

async function loadFirstCart() {
  const stores = openList();
  if (navigator.onLine) await refreshCloudSavedCarts(stores);
  const [cart] = listSavedCarts(stores.sale.getState(), stores.shell.getState().settings);
  if (!cart) return undefined;
  loadSavedCartIntoCart(stores, cart);
  return stores;
}
