import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import type { CustomerFormConfig } from "../../customers/customerFormConfig";
import { syncPublicCatalogFormConfig } from "../publish/writeIndexDocuments";
import { type CatalogShell, showToBuyers } from "./catalogShell";

/**
 * Saves the buyers' form and publishes it. Resolves as soon as it is saved, because a large catalog takes a while to
 * publish. Returns false if nothing was saved, after telling the person why.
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
    // This updates the form's own page at once. If it fails, the publication below also includes the form, and reports
    // whether it succeeded.
    await syncPublicCatalogFormConfig({ uid: getAccountDataOwner(), store, formConfig }).catch(() => {});
  }
  const isPublished = await showToBuyers(store.id, shell);
  shell.showNotification(
    isPublished
      ? "Formulario publico actualizado y publicado."
      : "Formulario publico actualizado. El catalogo quedo pendiente de actualizacion manual.",
  );
}
