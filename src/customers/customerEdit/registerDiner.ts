import { capitalizeWords, digitsOnly, isValidEmail, toLowerText } from "../../core/rules/text";
import { type CustomerContact, hasRegisteredValue, isGeneralCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { findSameCustomer } from "./sameCustomer";

/** What registering a diner needs of the surrounding application. */
export type DinerShell = Pick<
  CustomersShell,
  "selectedProfile" | "activeStoreId" | "activeCustomers" | "showNotification" | "onPersistCustomer"
>;

/**
 * Registers somebody who sits at a table, for which a name is enough. Returns the diner, even if already known, or null
 * after telling the person why it failed.
 */
export async function registerDiner(
  shell: DinerShell,
  typed: CustomerContact,
  /** Made once for each opened form, so that saving again after a failure doesn't add a second diner. */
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
