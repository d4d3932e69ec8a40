import { generateShortId } from "../core/rules/codes";
import { firstText } from "../core/rules/text";
import { putLocalDbRecord } from "../local-first/localDatabase";
import {
  buildOutboxIdempotencyKey,
  createClientMutationId,
  enqueueNewOperations,
  enqueueOutboxOperation,
} from "../local-first/outbox";
import type { OutboxOperationInput } from "../local-first/outboxTypes";
import { prepareRecord } from "../local-first/recordCache";
import { markWaiting } from "../local-first/recordStamps";
import type { CustomerRecord } from "./customerRecord";

interface LocalChange {
  storeId: string;
  author: Pick<OutboxOperationInput, "profileId" | "userId">;
  show(collection: "customers", ...records: CustomerRecord[]): void;
}

/** What the application around it brings. */
interface CustomerShell {
  /** Says who works where right now. A change that ends in another account isn't shown there. */
  beginLocalChange(): LocalChange;
  getCustomers(): readonly CustomerRecord[];
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

export function createCustomerActions(shell: CustomerShell) {
  const findKnown = (id: string, storeId: string) =>
    shell.getCustomers().find((known) => known.id === id && (!known.storeId || known.storeId === storeId));

  /** What a save writes: the customer for the cloud, the whole record for the device. */
  function prepareSave(given: Partial<CustomerRecord>, { storeId: openStoreId, author }: LocalChange) {
    const id = firstText(given.id) || generateShortId();
    const storeId = firstText(given.storeId, openStoreId);
    if (!storeId) throw new Error("customer-local-first-id-required");

    const clientMutationId = createClientMutationId("customer");
    const now = new Date().toISOString();
    const known = findKnown(id, storeId);
    const times = { createdAt: given.createdAt || known?.createdAt || now, updatedAt: given.updatedAt || now };
    const customer: CustomerRecord = markWaiting({ ...given, id, storeId, ...times }, "upsert", clientMutationId);
    const record = prepareRecord("customers", storeId, { ...known, ...customer });
    const change = { storeId, entityType: "customer", operationType: "upsert", entityId: id } as const;
    const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: clientMutationId });
    // Also before the sign-in has answered: the change waits until the cloud knows who sends it.
    const input = { ...change, ...author, clientMutationId, idempotencyKey, payload: { customer } };
    return { customer, record, input, writes: [{ storeName: "customers" as const, record }] };
  }

  /** On the device first, in one commit with what the cloud has to learn. Rejects when the device couldn't keep it. */
  async function saveCustomerLocalFirst(given: Partial<CustomerRecord>): Promise<CustomerRecord> {
    const change = shell.beginLocalChange();
    const { customer, record, input, writes } = prepareSave(given, change);
    await enqueueOutboxOperation(input, writes);
    change.show("customers", record);
    shell.sendNow();
    return customer;
  }

  /** The same for many at once: all of them are kept, or none. */
  async function saveCustomersLocalFirst(customers: readonly Partial<CustomerRecord>[]): Promise<void> {
    const change = shell.beginLocalChange();
    const saves = customers.map((given) => prepareSave(given, change));
    await enqueueNewOperations(saves);
    change.show("customers", ...saves.map(({ record }) => record));
  }

  /** Takes over what is known of a customer from elsewhere, such as the cloud. */
  function upsertCustomerInState(given: Partial<CustomerRecord>): void {
    const { storeId: openStoreId, show } = shell.beginLocalChange();
    const id = firstText(given.id);
    const storeId = firstText(given.storeId, openStoreId);
    if (!id || !storeId) return;
    const known = findKnown(id, storeId);
    const record = prepareRecord<CustomerRecord>("customers", storeId, { ...known, ...given, id });
    show("customers", record);
    void putLocalDbRecord("customers", record).catch(() => {});
  }

  return { saveCustomerLocalFirst, saveCustomersLocalFirst, upsertCustomerInState };
}
