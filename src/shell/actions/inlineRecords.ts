/*
 * Makes a category or a supplier from just a name, while a product is being filled in. A category
 * is first looked for in the open store, then stored in the outbox, then shown in the store's
 * state, and only then is a sync requested. A supplier is handed over to `saveSupplier`.
 */
import { toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { asArray, capitalizeWords, toLowerText, toText } from "../../core/rules/text";
import { createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import { markWaiting } from "../../local-first/recordStamps";
import { showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { requestOutboxSync } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";
import { updateStoreInState } from "./record";
import { saveSupplier } from "./suppliers";

/** What somebody makes while they fill in a product: at hand at once, also without a network. */
interface NamedRecord {
  id: string;
  name: string;
}

/** Or the category that has the name already. */
export async function createCategory(givenName: string): Promise<NamedRecord | null> {
  const { storeId, author } = beginLocalChange();
  const name = capitalizeWords(givenName.trim());
  const store = useCollections.getState().stores.find(({ id }) => id === storeId);
  if (!store || !name) return null;
  const categories = asArray(store.catalogCategories).map(toFields);
  // Compared without case or outer spaces: " bebidas " finds "Bebidas". Accents still count.
  const known = categories.find((category) => toLowerText(category.name).trim() === toLowerText(name));
  if (known) {
    showNotification("Categoria existente seleccionada.");
    return { id: toText(known.id), name: toText(known.name) };
  }

  const now = new Date().toISOString();
  const category = {
    id: `cat_${generateShortId()}`,
    name,
    description: "",
    imageUrl: "",
    active: true,
    visibleInCatalog: true,
    order: categories.length,
    createdAt: now,
    updatedAt: now,
  };
  const clientMutationId = createClientMutationId("category");
  const change = { storeId, entityType: "category", operationType: "create", entityId: category.id } as const;
  // Awaited before the state changes, so a category that couldn't be queued is never shown.
  await enqueueOutboxOperation({ ...change, ...author, clientMutationId, payload: { category } });
  // Carries the same mutation id as the queued operation, which ties the shown row to it.
  const waiting = markWaiting(category, "create", clientMutationId);
  // Adds to the store as it is now, since `categories` was read before the wait and may be out of
  // date.
  updateStoreInState(storeId, (current) => ({
    ...current,
    catalogCategories: [...asArray(current.catalogCategories), waiting],
  }));
  showNotification(`Categoria ${name} creada.`);
  requestOutboxSync();
  return category;
}

export async function createSupplier(givenName: string, productIds: readonly string[]): Promise<NamedRecord> {
  const { id, name } = await saveSupplier({ name: givenName, productIds: [...productIds] });
  return { id, name };
}
