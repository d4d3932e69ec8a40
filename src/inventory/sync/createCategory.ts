/*
 * Turns a typed name into a category of the current store, or returns the one that already has
 * this name. A new category goes into the outbox first, then to the shell for display, and then
 * sending is requested. Nothing is remembered between calls: duplicates are found only in what
 * `findStore` returns, so `onCategoryCreated` has to make the new category visible there.
 */
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { generateShortId } from "../../core/rules/codes";
import { asArray, capitalizeWords, toLowerText, toText } from "../../core/rules/text";
import { createClientMutationId, enqueueOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperationInput } from "../../local-first/outboxTypes";
import { markWaiting } from "../../local-first/recordStamps";

/** What the surrounding application provides. */
interface CategoryShell {
  /** Returns who is working where right now. */
  beginLocalChange(): { storeId: string; author: Pick<OutboxOperationInput, "profileId" | "userId"> };
  findStore(storeId: string): StoreRecord | undefined;
  onCategoryCreated(storeId: string, category: object): void;
  showNotification(text: string): void;
  /** Sends the waiting changes to the cloud. */
  sendNow(): void;
}

export function createCategoryMaker(shell: CategoryShell) {
  /**
   * Creates a category while somebody fills in a product, even without a network. Returns the existing one with that
   * name, if any.
   */
  return async function createCategory(givenName: string): Promise<{ id: string; name: string } | null> {
    const { storeId, author } = shell.beginLocalChange();
    const name = capitalizeWords(givenName.trim());
    const store = shell.findStore(storeId);
    if (!store || !name) return null;
    const categories = asArray(store.catalogCategories).map(toFields);
    // Stored names may carry outer spaces, so they are trimmed here; `name` already is. " bebidas
    // " is compared as "bebidas" and matches "Bebidas".
    const known = categories.find((category) => toLowerText(category.name).trim() === toLowerText(name));
    if (known) {
      shell.showNotification("Categoria existente seleccionada.");
      return { id: toText(known.id), name: toText(known.name) };
    }

    const now = new Date().toISOString();
    // `order` puts it at the end: with three categories at 0 to 2 it gets 3.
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
    // Awaited before anything is shown. If queueing fails, the call rejects and no category
    // appears that would never be sent.
    await enqueueOutboxOperation({ ...change, ...author, clientMutationId, payload: { category } });
    shell.onCategoryCreated(storeId, markWaiting(category, "create", clientMutationId));
    shell.showNotification(`Categoria ${name} creada.`);
    shell.sendNow();
    return category;
  };
}
