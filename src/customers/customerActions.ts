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

/** What the surrounding application provides. */
interface CustomerShell {
  /**
   * Returns who is working where right now. If another account is open when the change is saved, it isn't shown there.
   */
  beginLocalChange(): LocalChange;
  getCustomers(): readonly CustomerRecord[];
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

export function createCustomerActions(shell: CustomerShell) {
  const findKnown = (id: string, storeId: string) =>
    shell.getCustomers().find((known) => known.id === id && (!known.storeId || known.storeId === storeId));

  /** Prepares both records of a save: the customer for the cloud, and the complete one for the device. */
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
    // Works even before the sign-in has been confirmed: the change waits until the cloud knows who sends it.
    const input = { ...change, ...author, clientMutationId, idempotencyKey, payload: { customer } };
    return { customer, record, input, writes: [{ storeName: "customers" as const, record }] };
  }

  /**
   * Saves a customer on the device, in one transaction with the change for the cloud. Rejects when the device couldn't
   * keep it.
   */
  async function saveCustomerLocalFirst(given: Partial<CustomerRecord>): Promise<CustomerRecord> {
    const change = shell.beginLocalChange();
    const { customer, record, input, writes } = prepareSave(given, change);
    await enqueueOutboxOperation(input, writes);
    change.show("customers", record);
    shell.sendNow();
    return customer;
  }

  /** Saves many customers at once: either all of them or none. */
  async function saveCustomersLocalFirst(customers: readonly Partial<CustomerRecord>[]): Promise<void> {
    const change = shell.beginLocalChange();
    const saves = customers.map((given) => prepareSave(given, change));
    await enqueueNewOperations(saves);
    change.show("customers", ...saves.map(({ record }) => record));
  }

  /** Shows a customer that was saved elsewhere, such as in the cloud. */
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
