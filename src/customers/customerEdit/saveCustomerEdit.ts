import { isValidEmail, toText } from "../../core/rules/text";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { getCustomerWords } from "../screen/customerWords";
import { isIdentityChanged, listCustomerChanges, requestCustomerUpdate } from "./customerChanges";
import { type CustomerForm, cleanCustomerForm } from "./customerForm";
import { findSameCustomer } from "./sameCustomer";

interface CustomerEdit {
  /** The stored record as it was when the form opened. */
  shown: CustomerRecord;
  typed: CustomerForm;
  /** Made once for each opened form. */
  requestId: string;
}

/**
 * Corrects a customer. A new name, phone or document needs the administrators' approval, except on the day when the
 * customer was registered. In that case a request is sent and nothing else is saved. Returns false, after telling the
 * person why, when the form has to stay open.
 */
export async function saveCustomerEdit(shell: CustomersShell, { shown, typed, requestId }: CustomerEdit) {
  const { restaurantMode, isMaster, showNotification } = shell;
  const { one, One } = getCustomerWords(restaurantMode);
  const form = cleanCustomerForm(typed);
  const changes = listCustomerChanges(shown, form, restaurantMode);
  const others = shell.activeCustomers.filter(({ id }) => id !== shown.id);
  // Only changed values are checked, because families can already share a phone.
  if (findSameCustomer(others, changes, restaurantMode ? ["phone", "document", "email"] : ["phone", "document"])) {
    showNotification(`Cédula o teléfono ya en uso por otro ${one}`, "error");
    return false;
  }
  if (form.email && !isValidEmail(form.email)) {
    showNotification(`Correo de ${one} inválido`, "error");
    return false;
  }
  const mayIdentify = isMaster || isWrittenToday(shown, shell);
  try {
    if (!mayIdentify && isIdentityChanged(shown, form)) {
      await askAdministrators(shell, { shown, typed: form, requestId });
      return true;
    }
    const { name, phone, document, ...contact } = form;
    const isGone = shell.activeCustomers.every(({ id }) => id !== shown.id);
    await shell.onPersistCustomer({
      // Whoever was deleted elsewhere while the form was open comes back whole.
      ...(isGone && shown),
      ...listCustomerChanges(shown, mayIdentify ? form : contact, restaurantMode),
      id: shown.id,
      storeId: shown.storeId || shell.activeStoreId,
    });
    showNotification(`${One} actualizado`);
    return true;
  } catch {
    showNotification("Error actualizando", "error");
    return false;
  }
}

/** Compares days in UTC, like the stored creation time. */
function isWrittenToday({ createdByProfileId, createdAt }: CustomerRecord, { selectedProfile }: CustomersShell) {
  const today = new Date().toISOString().slice(0, 10);
  return createdByProfileId === selectedProfile.id && toText(createdAt).slice(0, 10) === today;
}

async function askAdministrators(shell: CustomersShell, { shown, typed, requestId }: CustomerEdit): Promise<void> {
  const { activeStoreId, restaurantMode, selectedProfile } = shell;
  await requestCustomerUpdate(
    {
      requestId,
      shown,
      requestedCustomer: { ...shown, ...typed },
      storeId: shown.storeId || activeStoreId,
      profile: selectedProfile,
      description: `Solicitud de actualización de datos sensibles del ${getCustomerWords(restaurantMode).one}.`,
    },
    shell,
  );
  shell.showNotification("Solicitud enviada al administrador");
}
