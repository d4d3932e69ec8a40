import { type PickedContact, pickPhoneContact } from "../../../core/native/contacts";
import { STORE_CREDIT_METHOD } from "../../../core/rules/methodNames";
import { capitalizeWords, digitsOnly, isValidEmail, nameOrDefault } from "../../../core/rules/text";
import { findSameCustomer, hasOtherDocument, isSameName } from "../../../customers/customerEdit/sameCustomer";
import { closedCustomerForm, type PosSaleStore } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";

/**
 * Keeps the customer on the device and chooses it for the sale. One who is known already is chosen instead, after a
 * question if the names are of two people.
 */
export async function createQuickCustomer(sale: PosSaleStore, { data, settings, actions }: PosShell): Promise<void> {
  const { quickCustomer: form } = sale.getState();
  const { restaurantMode, selectedProfile, activeStoreId } = settings;
  if (!form.name.trim() || !form.phone || !form.document) {
    actions.showNotification("Llena todos los campos", "error");
    return;
  }
  if (form.email && !isValidEmail(form.email)) {
    const who = restaurantMode ? "del comensal" : "de cliente";
    actions.showNotification(`Correo ${who} inválido`, "error");
    return;
  }
  const choose = (selectedCustomer: PosShell["data"]["activeCustomers"][number]) =>
    sale.setState(({ paymentMethod, dialog }) => ({
      selectedCustomer,
      customerSearch: "",
      ...closedCustomerForm,
      // If the sale is on credit, the customer was created for that, and its terms come next.
      dialog: paymentMethod === STORE_CREDIT_METHOD ? "credit" : dialog,
    }));
  const create = async () => {
    try {
      const customer = await actions.onPersistCustomer({
        ...form,
        storeId: activeStoreId,
        createdByProfileId: selectedProfile?.id ?? "",
        createdByProfileName: selectedProfile?.name ?? "",
      });
      choose(customer);
      actions.showNotification(restaurantMode ? "Comensal registrado" : "Cliente registrado");
    } catch {
      actions.showNotification("Error", "error");
    }
  };
  // People who share a phone with their family are customers of their own.
  const alike = data.activeCustomers.filter((customer) => !hasOtherDocument(customer, form));
  const find = (customers: PosShell["data"]["activeCustomers"]) =>
    findSameCustomer(customers, form, ["document"]) ?? findSameCustomer(customers, form, ["phone"]);
  const known = find(alike.filter(({ name }) => isSameName(name, form.name)));
  if (known) {
    choose(known);
    const text = restaurantMode
      ? "El comensal ya existe. Se seleccionó automáticamente."
      : "Cliente ya existe. Seleccionado automáticamente.";
    actions.showNotification(text, "error");
    return;
  }
  const doubtful = find(alike);
  if (!doubtful) return create();
  // Some type 1 for all neighbours without a document. What one of them buys on credit isn't another's debt.
  const isSameDocument = findSameCustomer([doubtful], form, ["document"]) !== undefined;
  actions.setConfirmDialog({
    title: isSameDocument ? "Mismo documento" : "Mismo teléfono",
    msg: `${isSameDocument ? "Ese documento" : "Ese teléfono"} es de ${nameOrDefault(doubtful.name)}. ¿Es la misma persona?`,
    confirmText: "Sí",
    cancelText: "No",
    danger: false,
    action: () => choose(doubtful),
    cancelAction: isSameDocument ? () => actions.showNotification("Sin cédula, escribe 0.", "error") : create,
  });
}

/** Name and phone from the phone's own contacts. */
export async function fillCustomerFromContact(sale: PosSaleStore, { actions }: PosShell): Promise<void> {
  const refuse = (text: string) => actions.showNotification(text, "error");
  const { cancelled, unavailable, name, phone } = await pickPhoneContact().catch((error: unknown): PickedContact => {
    const isCancelled = error instanceof Error && (error.name === "AbortError" || /cancel/i.test(error.message));
    if (!isCancelled) refuse("No se pudo abrir el contacto. Intenta de nuevo.");
    return { cancelled: true };
  });
  if (cancelled) return;
  if (unavailable) {
    refuse("La búsqueda de contactos no está disponible en esta versión.");
    return;
  }
  const known = { name: capitalizeWords(name).trim(), phone: digitsOnly(phone) };
  if (!known.name && !known.phone) {
    refuse("El contacto no tiene nombre ni teléfono.");
    return;
  }
  sale.setState(({ quickCustomer }) => ({
    quickCustomer: {
      ...quickCustomer,
      name: known.name || quickCustomer.name,
      phone: known.phone || quickCustomer.phone,
    },
  }));
}
