import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import type { CustomerFormConfig } from "../../customers/customerFormConfig";
import { syncPublicCatalogFormConfig } from "../publish/writeIndexDocuments";
import { type CatalogShell, showToBuyers } from "./catalogShell";

/**
 * Saves the buyers' form and shows it to them. Answers as soon as it is saved: a large catalog takes a while to publish.
 * False when nothing was saved; then the person has been told why.
 */
export async function saveCustomerForm(
  form: CustomerFormConfig,
  before: CustomerFormConfig,
  shell: CatalogShell,
): Promise<boolean> {
  const store = shell.getStore();
  if (!store) return false;
  const changes = { publicCustomerFormConfig: { ...form, updatedAt: new Date().toISOString() } };
  try {
    await shell.saveStoreSettings(changes, { storeId: store.id, before: { publicCustomerFormConfig: before } });
  } catch (error) {
    const { code } = toFields(error);
    shell.showNotification(`No se pudo actualizar el formulario publico${code ? ` (${code})` : ""}`, "error");
    return false;
  }
  void publishForm(store, changes.publicCustomerFormConfig, shell);
  return true;
}

async function publishForm(store: StoreRecord, formConfig: CustomerFormConfig, shell: CatalogShell): Promise<void> {
  if (shell.canReachCloud()) {
    // The form's own page has it at once. Where this fails, the publication brings it, and says whether that arrived.
    await syncPublicCatalogFormConfig({ uid: getAccountDataOwner(), store, formConfig }).catch(() => {});
  }
  const isPublished = await showToBuyers(store.id, shell);
  shell.showNotification(
    isPublished
      ? "Formulario publico actualizado y publicado."
      : "Formulario publico actualizado. El catalogo quedo pendiente de actualizacion manual.",
  );
}
