import type { SyncedCollection } from "../../../core/backend/collectionSettings";
import { listCustomerChanges } from "../../../customers/customerEdit/customerChanges";
import { type CustomerForm, cleanCustomerForm, readCustomerForm } from "../../../customers/customerEdit/customerForm";
import { listLocalDbRecordsByIndex } from "../../../local-first/localDatabase";
import type { LocalImportRecord } from "../../../suppliers/imports/importStore";
import { type ImportRecordInput, normalizeImportRecord } from "../../../suppliers/imports/normalizeImport";
import { normalizeSupplier, type SupplierRecord } from "../../../suppliers/supplierRecord";
import { saveCustomerLocalFirst } from "../../actions/customers";
import { deleteRecordWithUndo } from "../../actions/deleteRecordWithUndo";
import { saveImport } from "../../actions/imports";
import { saveSupplier } from "../../actions/suppliers";
import { useNotices } from "../../services/notices";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";

/** What people do to single records in their windows. It gives false where the device doesn't know the record. */

export async function correctCustomer(id: string, typed: Partial<CustomerForm>): Promise<boolean> {
  const shown = useCollections.getState().customers.find((known) => known.id === id);
  if (!shown) return false;
  const form = cleanCustomerForm({ ...readCustomerForm(shown, false), ...typed });
  await saveCustomerLocalFirst({ ...listCustomerChanges(shown, form, false), id, storeId: shown.storeId });
  return true;
}

/** Its window hands over all that it shows. */
export async function correctSupplier(id: string, typed: Partial<SupplierRecord>): Promise<boolean> {
  const shown = useCollections.getState().suppliers.find((known) => known.id === id);
  if (!shown) return false;
  const { activeStoreId } = useSession.getState();
  await saveSupplier({ ...normalizeSupplier(shown, activeStoreId), ...typed });
  return true;
}

/** With what the device notes of its copy. */
export const readImports = () =>
  listLocalDbRecordsByIndex<LocalImportRecord>("imports", "storeId", useSession.getState().activeStoreId);

/** Its editor hands over all that it shows. */
export async function correctImport(id: string, typed: ImportRecordInput): Promise<boolean> {
  const shown = (await readImports()).find((known) => known.id === id);
  if (!shown) return false;
  await saveImport(normalizeImportRecord({ ...shown, ...typed }));
  return true;
}

/** Takes it away with the button that offers to undo that. */
export async function deleteRecord(name: SyncedCollection, id: string): Promise<boolean> {
  const record = useCollections.getState()[name].find((known) => known.id === id);
  if (record) await deleteRecordWithUndo(name, id, record);
  return record !== undefined;
}

/** Presses "DESHACER" beside the last notice. */
export async function undoDeletion(): Promise<boolean> {
  const action = useNotices.getState().notification?.action;
  if (action?.label !== "DESHACER") return false;
  await action.onClick();
  return true;
}
