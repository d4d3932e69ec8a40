import { isNativeFileSaveCancelled } from "../../core/native/fileErrors";
import { saveTextFileWithNativePicker } from "../../core/native/nativeFileDownloads";
import { firstText, toText } from "../../core/rules/text";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { isGeneralCustomer } from "../customerList";
import type { CustomerRecord } from "../customerRecord";
import type { CustomersShell } from "../screen/customersShell";
import { getCustomerWords } from "../screen/customerWords";

const TEXT_FIELDS = [
  ...(["id", "name", "phone", "email", "document", "address", "neighborhood", "city", "department", "notes"] as const),
];

type ExportedCustomer = Record<(typeof TEXT_FIELDS)[number] | "createdAt" | "updatedAt", string> & {
  isGeneralCustomer: boolean;
};

/** All of a store's customers, to be kept, or taken to another store. */
interface CustomerBaseFile {
  metadata: {
    app: "Quorvi";
    version: 1;
    storeId: string;
    storeName: string;
    /** In UTC. */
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
  const texts = Object.fromEntries(TEXT_FIELDS.map((field) => [field, toText(customer[field])]));
  return {
    ...(texts as Record<(typeof TEXT_FIELDS)[number], string>),
    // Older stores know it by its id alone, which doesn't come back with the file.
    isGeneralCustomer: isGeneralCustomer(customer),
    createdAt: toText(customer.createdAt),
    updatedAt: toText(customer.updatedAt),
  };
}

/** "Café Luna" becomes "Caf-Luna": what isn't a plain letter or digit leaves a gap. */
export function nameCustomerBaseFile(
  { storeName, restaurantMode }: Pick<CustomersShell, "storeName" | "restaurantMode">,
  exportedAt: string,
): string {
  const store = firstText(storeName, "Quorvi")
    .replace(/[^\w-]+/g, "-")
    .replace(/-+/g, "-")
    .replace(/^-|-$/g, "");
  return `quorvi-${getCustomerWords(restaurantMode).many}-${store || "tienda"}-${toIsoDateText(exportedAt)}.json`;
}

/** Null, after saying so, while the device has only some of them. */
export async function readWholeBase(shell: CustomersShell): Promise<readonly CustomerRecord[] | null> {
  try {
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
  if (!customers) return;
  try {
    const { saved } = await saveTextFileWithNativePicker({
      filename: nameCustomerBaseFile(shell, exportedAt),
      content: JSON.stringify(buildCustomerBaseFile({ ...shell, customers }, exportedAt), null, 2),
      mimeType: "application/json",
      notificationTitle: `Base de ${many} guardada`,
    });
    if (!saved) throw new Error("customer-base-not-saved");
    shell.showNotification(`Base de ${many} exportada.`);
  } catch (error) {
    if (isNativeFileSaveCancelled(error)) shell.showNotification("Guardado cancelado.", "info");
    else shell.showNotification(`No se pudo exportar la base de ${many}.`, "error");
  }
}
