import { requestAuthorization } from "../../../admin/authorizations/authorizationLog";
import { sanitizeForCloudWrite } from "../../../core/rules/cloudValues";
import { fingerprintPayload } from "../../../core/rules/fingerprint";
import { capitalizeWords, digitsOnly, toText, toValidDate } from "../../../core/rules/text";
import { hasRegisteredValue } from "../../../customers/customerList";
import type { CustomerRecord } from "../../../customers/customerRecord";
import { mayApproveDiscounts } from "../../sale/posDerived";
import type { PosStores, QuickCustomer } from "../../sale/posSaleState";
import type { PosSettings, PosShell } from "../../sale/posShell";
import { applyLocalOrderCustomerEdit, findLoadedBuyer } from "./buyerEdit";
import { cleanCustomerForm, readCustomerForm } from "./customerForm";

/** Whoever has just created a customer corrects it alone. */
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
  /** As the form showed it when it was opened: what somebody else has corrected since isn't changed back. */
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
    else if (isIdentityChanged(shown, typed)) await requestCustomerUpdate(shell, shown, typed, requestId);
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

function isIdentityChanged(shown: CustomerRecord, typed: QuickCustomer): boolean {
  // Numbers that weren't given are "0" in some records and nothing in others.
  const readNumber = (number: unknown) => (hasRegisteredValue(number) ? digitsOnly(number) : "");
  return (
    capitalizeWords(shown.name) !== capitalizeWords(typed.name) ||
    readNumber(shown.phone) !== readNumber(typed.phone) ||
    readNumber(shown.document) !== readNumber(typed.document)
  );
}

async function requestCustomerUpdate(
  { settings, actions }: PosShell,
  shown: CustomerRecord,
  requestedCustomer: QuickCustomer,
  requestId: string,
): Promise<void> {
  await requestAuthorization(
    {
      // Sent again it is the same request; corrected before, it is another one.
      id: fingerprintPayload(requestedCustomer, requestId).replaceAll(":", "-"),
      storeId: settings.activeStoreId,
      type: "customer_update",
      profile: settings.selectedProfile,
      description: settings.restaurantMode
        ? "Solicitud de actualización de datos sensibles de un comensal desde caja."
        : "Solicitud de actualización de datos sensibles desde ventas.",
      fields: {
        customerId: shown.id,
        customerName: toText(shown.name),
        originalCustomer: sanitizeForCloudWrite(shown),
        requestedCustomer: { ...requestedCustomer },
      },
    },
    actions,
  );
  actions.showNotification("Solicitud enviada al administrador");
}

/** Sends only what was changed: another device may have corrected the rest meanwhile. */
async function saveCustomer(
  { sale, shell }: PosStores,
  shown: CustomerRecord,
  typed: Partial<QuickCustomer>,
): Promise<void> {
  const { settings, actions } = shell.getState();
  const before = cleanCustomerForm(readCustomerForm(shown, settings.restaurantMode));
  const changes = (Object.keys(typed) as (keyof QuickCustomer)[])
    .filter((field) => typed[field] !== before[field])
    .map((field) => {
      const isNumberGone = !typed[field] && (field === "phone" || field === "document");
      return [field, isNumberGone && settings.restaurantMode ? "0" : typed[field]];
    });
  const known = findStoreCustomer(shell.getState(), shown.id);
  const saved = await actions.onPersistCustomer({
    // One that this device doesn't list would be kept without all the rest.
    ...(known ? {} : shown),
    ...Object.fromEntries(changes),
    id: shown.id,
    storeId: shown.storeId || settings.activeStoreId,
  });
  sale.setState(({ selectedCustomer }) =>
    selectedCustomer?.id === shown.id ? { selectedCustomer: { ...(known ?? shown), ...saved } } : {},
  );
  actions.showNotification(settings.restaurantMode ? "Comensal actualizado" : "Cliente actualizado");
}
