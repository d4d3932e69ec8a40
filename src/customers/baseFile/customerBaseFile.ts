/*
 * Exports a store's customers as a JSON file through the native save picker, and provides the
 * complete customer list that restoring a file needs too. An export reads the whole base first and
 * stops if that fails. It then builds the file name and the content from one shared timestamp, and
 * ends with a notification of the outcome. Each customer is reduced to a fixed set of fields, so
 * whatever else a record holds stays out of the file.
 */
import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { firstText, toText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { isGeneralCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { getCustomerWords } from "../screen/customerWords";

/**
 * Drives both the exported type and the copying at run time, so a field added here reaches the
 * file without further changes.
 */
const TEXT_FIELDS = [
  ...(["id", "name", "phone", "email", "document", "address", "neighborhood", "city", "department", "notes"] as const),
];

type ExportedCustomer = Record<(typeof TEXT_FIELDS)[number] | "createdAt" | "updatedAt", string> & {
  isGeneralCustomer: boolean;
};

/** All customers of a store, as a backup or for another store. */
interface CustomerBaseFile {
  /**
   * A restoration reads nothing from here: it counts the entries of `customers` itself.
   */
  metadata: {
    app: "Quorvi";
    version: 1;
    storeId: string;
    storeName: string;
    /** The time in UTC. */
    exportedAt: string;
    count: number;
  };
  customers: ExportedCustomer[];
}

interface ExportedStore extends Pick<CustomersShell, "activeStoreId" | "storeName"> {
  customers: readonly CustomerRecord[];
}

export function buildCustomerBaseFile(
  { activeStoreId, storeName, customers }: ExportedStore,
  exportedAt: string,
): CustomerBaseFile {
  return {
    metadata: {
      app: "Quorvi",
      version: 1,
      storeId: activeStoreId,
      storeName: storeName || "Quorvi",
      exportedAt,
      count: customers.length,
    },
    customers: customers.map(exportCustomer),
  };
}

function exportCustomer(customer: CustomerRecord): ExportedCustomer {
  // `Object.fromEntries` forgets which keys it was given, hence the cast below.
  const texts = Object.fromEntries(TEXT_FIELDS.map((field) => [field, toText(customer[field])]));
  return {
    ...(texts as Record<(typeof TEXT_FIELDS)[number], string>),
    // Older stores recognise this customer only by its id, which the file doesn't keep.
    isGeneralCustomer: isGeneralCustomer(customer),
    createdAt: toText(customer.createdAt),
    updatedAt: toText(customer.updatedAt),
  };
}

/** Turns "Café Luna" into "Caf-Luna": only plain letters and digits are kept. */
export function nameCustomerBaseFile(
  { storeName, restaurantMode }: Pick<CustomersShell, "storeName" | "restaurantMode">,
  exportedAt: string,
): string {
  // Repeated hyphens are merged before the ends are trimmed, since the last step removes just one
  // at each end: "¡Luna - Mar!" becomes "-Luna---Mar-", "-Luna-Mar-" and then "Luna-Mar".
  // Underscores survive.
  const store = firstText(storeName, "Quorvi")
    .replace(/[^\w-]+/g, "-")
    .replace(/-+/g, "-")
    .replace(/^-|-$/g, "");
  // A name without any plain letter or digit, such as "寿司", shrinks to nothing and gives "tienda".
  return `quorvi-${getCustomerWords(restaurantMode).many}-${store || "tienda"}-${toIsoDateText(exportedAt)}.json`;
}

/** Returns null, after telling the person, while the device has only some of the customers. */
export async function readWholeBase(shell: CustomersShell): Promise<readonly CustomerRecord[] | null> {
  try {
    // Without `await`, a rejected read would bypass the `catch` and reach the caller.
    return await shell.readAllCustomers();
  } catch {
    const { many } = getCustomerWords(shell.restaurantMode);
    shell.showNotification(`Este dispositivo aún no tiene todos los ${many}. Intenta de nuevo con conexión.`, "error");
    return null;
  }
}

export async function exportCustomerBase(shell: CustomersShell): Promise<void> {
  const { many } = getCustomerWords(shell.restaurantMode);
  const exportedAt = new Date().toISOString();
  const customers = await readWholeBase(shell);
  // Only null stops here. A store without customers yields an empty list, which is truthy, and
  // exports a file with count 0.
  if (!customers) return;
  try {
    const { saved } = await saveTextFileWithNativePicker({
      filename: nameCustomerBaseFile(shell, exportedAt),
      content: JSON.stringify(buildCustomerBaseFile({ ...shell, customers }, exportedAt), null, 2),
      mimeType: "application/json",
      notificationTitle: `Base de ${many} guardada`,
    });
    // Sends an unsaved result through the same `catch` as a rejected save, so the success message
    // can't follow.
    if (!saved) throw new Error("customer-base-not-saved");
    shell.showNotification(`Base de ${many} exportada.`);
  } catch (error) {
    if (isNativeFileSaveCancelled(error)) shell.showNotification("Guardado cancelado.", "info");
    else shell.showNotification(`No se pudo exportar la base de ${many}.`, "error");
  }
}
