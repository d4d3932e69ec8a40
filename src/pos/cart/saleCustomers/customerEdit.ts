import { toValidDate } from "../../../core/rules/text";
import {
  isIdentityChanged,
  listCustomerChanges,
  requestCustomerUpdate,
} from "../../../customers/customerEdit/customerChanges";
import { cleanCustomerForm } from "../../../customers/customerEdit/customerForm";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { mayApproveDiscounts } from "../../sale/posDerived";
import type { PosStores, QuickCustomer } from "../../sale/posSaleState";
import type { PosSettings, PosShell } from "../../sale/posShell";
import { applyLocalOrderCustomerEdit, findLoadedBuyer } from "./buyerEdit";

/** Whoever has created a customer may correct it alone for this long. */
const OWN_CORRECTION_MS = 5 * 60_000;

/**
 * The customer of the sale as there is something to correct: a buyer as the order names them, and anybody else as the store
 * knows them. A sale that was begun yesterday remembers yesterday's address.
 */
export function findCustomerToEdit({ sale, shell }: PosStores): CustomerRecord | null {
  const { selectedCustomer } = sale.getState();
  if (!selectedCustomer?.id || findLoadedBuyer(sale.getState(), shell.getState())) return selectedCustomer;
  return findStoreCustomer(shell.getState(), selectedCustomer.id) ?? selectedCustomer;
}

const findStoreCustomer = ({ data }: PosShell, wanted: string) => data.activeCustomers.find(({ id }) => id === wanted);

interface CustomerEdit {
  /** The customer as the form showed it when it opened. Later corrections by others aren't reverted. */
  shown: CustomerRecord | null;
  typed: QuickCustomer;
  requestId: string;
}

/**
 * Corrects the customer of the sale. The name, phone and document of an older one are for the administrators to change: they
 * are asked, and until then the customer stays as it is. False, after saying why, when nothing was saved nor asked.
 */
export async function submitCustomerEdit(stores: PosStores, { shown, typed, requestId }: CustomerEdit) {
  const shell = stores.shell.getState();
  if (!shown?.id) return false;
  if (findLoadedBuyer(stores.sale.getState(), shell)) return applyLocalOrderCustomerEdit(stores, typed);
  const mayIdentify = mayApproveDiscounts(shell.settings) || isJustCreated(shown, shell.settings);
  try {
    if (mayIdentify) await saveCustomer(stores, shown, cleanCustomerForm(typed));
    else if (isIdentityChanged(shown, typed)) await askAdministrators(shell, shown, typed, requestId);
    else {
      const { name, phone, document, ...contact } = cleanCustomerForm(typed);
      await saveCustomer(stores, shown, contact);
    }
    return true;
  } catch {
    const who = shell.settings.restaurantMode ? "comensal" : "cliente";
    shell.actions.showNotification(`No se pudo actualizar el ${who}`, "error");
    return false;
  }
}

function isJustCreated({ createdByProfileId, createdAt }: CustomerRecord, { selectedProfile }: PosSettings): boolean {
  const ageMs = Date.now() - toValidDate(createdAt).getTime();
  return selectedProfile !== null && createdByProfileId === selectedProfile.id && ageMs <= OWN_CORRECTION_MS;
}

async function askAdministrators(
  { settings, actions }: PosShell,
  shown: CustomerRecord,
  typed: QuickCustomer,
  requestId: string,
): Promise<void> {
  await requestCustomerUpdate(
    {
      requestId,
      shown,
      requestedCustomer: { ...typed },
      storeId: settings.activeStoreId,
      profile: settings.selectedProfile,
      description: settings.restaurantMode
        ? "Solicitud de actualización de datos sensibles de un comensal desde caja."
        : "Solicitud de actualización de datos sensibles desde ventas.",
    },
    actions,
  );
  actions.showNotification("Solicitud enviada al administrador");
}

async function saveCustomer(
  { sale, shell }: PosStores,
  shown: CustomerRecord,
  typed: Partial<QuickCustomer>,
): Promise<void> {
  const { settings, actions } = shell.getState();
  const known = findStoreCustomer(shell.getState(), shown.id);
  const changes = listCustomerChanges(shown, typed, settings.restaurantMode);
  const saved = await actions.onPersistCustomer({
    // For a customer that this device doesn't list, all known fields are stored: otherwise only the changed ones would
    // be.
    ...(known ? {} : shown),
    ...changes,
    id: shown.id,
    storeId: shown.storeId || settings.activeStoreId,
  });
  sale.setState(({ selectedCustomer, editingLayaway }) => {
    if (selectedCustomer?.id !== shown.id) return {};
    // The parcel of an order that is changed may go to somebody else than its buyer: then it takes over what was typed, and no more.
    const isForAnother = editingLayaway && selectedCustomer.name !== shown.name;
    return { selectedCustomer: isForAnother ? { ...selectedCustomer, ...changes } : { ...(known ?? shown), ...saved } };
  });
  actions.showNotification(settings.restaurantMode ? "Comensal actualizado" : "Cliente actualizado");
}
