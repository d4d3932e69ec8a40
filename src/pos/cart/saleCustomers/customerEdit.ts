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
import { cleanCustomerForm } from "./customerForm";

/** Whoever has just created a customer corrects it alone. */
const OWN_CORRECTION_MS = 5 * 60_000;

/**
 * Corrects the customer of the sale. The name, phone and document of an older one are for the administrators to change: they
 * are asked, and until then the customer stays as it is. False, after saying why, when nothing was saved nor asked.
 */
export async function submitCustomerEdit(stores: PosStores, typed: QuickCustomer, requestId: string): Promise<boolean> {
  const shell = stores.shell.getState();
  const { selectedCustomer } = stores.sale.getState();
  if (!selectedCustomer?.id) return false;
  if (findLoadedBuyer(stores.sale.getState(), shell)) return applyLocalOrderCustomerEdit(stores, typed);
  // The draft of a sale remembers less of its customer than the store does.
  const known = shell.data.activeCustomers.find(({ id }) => id === selectedCustomer.id) ?? selectedCustomer;
  const mayIdentify = mayApproveDiscounts(shell.settings) || isJustCreated(known, shell.settings);
  try {
    if (mayIdentify) await saveCustomer(stores, known, cleanCustomerForm(typed));
    else if (isIdentityChanged(known, typed)) await requestCustomerUpdate(shell, known, typed, requestId);
    else {
      const { name, phone, document, ...contact } = cleanCustomerForm(typed);
      await saveCustomer(stores, known, contact);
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

function isIdentityChanged(known: CustomerRecord, typed: QuickCustomer): boolean {
  // Numbers that weren't given are "0" in some records and nothing in others.
  const readNumber = (number: unknown) => (hasRegisteredValue(number) ? digitsOnly(number) : "");
  return (
    capitalizeWords(known.name) !== capitalizeWords(typed.name) ||
    readNumber(known.phone) !== readNumber(typed.phone) ||
    readNumber(known.document) !== readNumber(typed.document)
  );
}

async function requestCustomerUpdate(
  { settings, actions }: PosShell,
  known: CustomerRecord,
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
        customerId: known.id,
        customerName: toText(known.name),
        originalCustomer: sanitizeForCloudWrite(known),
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
  known: CustomerRecord,
  typed: Partial<QuickCustomer>,
): Promise<void> {
  const { data, settings, actions } = shell.getState();
  const fields = Object.entries(typed).map(([field, value]) => {
    const isMissingNumber = !value && (field === "phone" || field === "document");
    return [field, isMissingNumber && settings.restaurantMode ? "0" : value];
  });
  const changes = Object.fromEntries(fields.filter(([field = "", value]) => toText(known[field]) !== value));
  const saved = await actions.onPersistCustomer({
    // One that this device doesn't list would be kept without all the rest.
    ...(data.activeCustomers.includes(known) ? {} : known),
    ...changes,
    id: known.id,
    storeId: known.storeId || settings.activeStoreId,
  });
  sale.setState(({ selectedCustomer }) =>
    selectedCustomer?.id === known.id ? { selectedCustomer: { ...known, ...saved } } : {},
  );
  actions.showNotification(settings.restaurantMode ? "Comensal actualizado" : "Cliente actualizado");
}
