import { capitalizeWords, digitsOnly, isValidEmail, toLowerText } from "../../core/rules/text";
import { type CustomerContact, hasRegisteredValue, isGeneralCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { findSameCustomer } from "./sameCustomer";

/** What writing a diner down needs of the application around it. */
export type DinerShell = Pick<
  CustomersShell,
  "selectedProfile" | "activeStoreId" | "activeCustomers" | "showNotification" | "onPersistCustomer"
>;

/**
 * Writes somebody down who sits at a table: the name is enough. Gives the diner, also one who was known before; null, after
 * saying why, when there is none.
 */
export async function registerDiner(
  shell: DinerShell,
  typed: CustomerContact,
  /** Made once for each opened form: saved again after a failure, it is still one diner. */
  id: string,
): Promise<CustomerRecord | null> {
  const { selectedProfile, activeStoreId, activeCustomers, showNotification } = shell;
  const name = capitalizeWords(typed.name).trim();
  const [phone, document] = [digitsOnly(typed.phone), digitsOnly(typed.document)];
  const email = toLowerText(typed.email).trim();
  if (!name || (email && !isValidEmail(email))) {
    showNotification(name ? "Correo del comensal inválido." : "Escribe el nombre del comensal.", "error");
    return null;
  }
  const named = activeCustomers.filter((customer) => !isGeneralCustomer(customer));
  const known = findSameCustomer(named, { phone, document, email }, ["phone", "document", "email"]);
  if (known) {
    showNotification("Este comensal ya estaba registrado. Lo seleccionamos.");
    return known;
  }
  try {
    const diner = await shell.onPersistCustomer({
      id,
      name,
      email,
      storeId: activeStoreId,
      phone: hasRegisteredValue(phone) ? phone : "0",
      document: hasRegisteredValue(document) ? document : "0",
      address: "",
      neighborhood: "",
      city: "",
      department: "",
      createdByProfileId: selectedProfile.id,
      createdByProfileName: selectedProfile.name,
    });
    showNotification("Comensal registrado");
    return diner;
  } catch {
    showNotification("No se pudo registrar el comensal.", "error");
    return null;
  }
}
