import { generateShortId } from "../core/rules/codes";
import { toText } from "../core/rules/text";
import { buildOutboxIdempotencyKey, createClientMutationId, enqueueOutboxOperation } from "../local-first/outbox";
import { cacheStoreScopedRecord, prepareRecord } from "../local-first/recordCache";
import type { CustomerRecord } from "./customerRecord";

/** What the application tells of itself while it is open. */
interface CustomerShell {
  /** Who works where right now. A new epoch means another account. */
  getScope(): { storeId: string; profileId: string; userId: string; epoch: number };
  getCustomers(): CustomerRecord[];
  setCustomers(customers: CustomerRecord[]): void;
  /** Sends what waits for the cloud. */
  sendNow(): void;
}

type SaveCustomer = (
  customer: Partial<CustomerRecord>,
  /** Deferred when more is saved right after it, which sends everything. */
  options?: { deferSync?: boolean },
) => Promise<CustomerRecord>;

export function createCustomerActions(shell: CustomerShell) {
  const findKnown = ({ id, storeId }: Pick<CustomerRecord, "id" | "storeId">) =>
    shell.getCustomers().find((known) => known.id === id && (!known.storeId || known.storeId === storeId));

  function showCustomer(customer: CustomerRecord): CustomerRecord {
    const known = findKnown(customer);
    const merged = { ...known, ...customer };
    const customers = shell.getCustomers();
    shell.setCustomers(known ? customers.map((row) => (row === known ? merged : row)) : [...customers, merged]);
    return merged;
  }

  /** On the device first, in one commit with what the cloud has to learn. Rejects when the device couldn't keep it. */
  const saveCustomerLocalFirst: SaveCustomer = async (given, { deferSync = false } = {}) => {
    const { epoch, profileId, userId, ...scope } = shell.getScope();
    const id = toText(given.id).trim() || generateShortId();
    const storeId = toText(given.storeId).trim() || scope.storeId;
    if (!storeId) throw new Error("customer-local-first-id-required");

    const clientMutationId = createClientMutationId("customer");
    const now = new Date().toISOString();
    const known = findKnown({ id, storeId });
    const customer: CustomerRecord = {
      ...given,
      id,
      storeId,
      createdAt: given.createdAt || known?.createdAt || now,
      updatedAt: given.updatedAt || now,
      localFirst: {
        ...given.localFirst,
        pendingSync: true,
        status: "pending",
        operation: "upsert",
        clientMutationId,
        updatedAtLocal: now,
        conflictReason: "",
      },
    };
    const copy = { ...known, ...customer };
    const change = { storeId, entityType: "customer", operationType: "upsert", entityId: id } as const;
    const idempotencyKey = buildOutboxIdempotencyKey({ ...change, provider: clientMutationId });
    // Also before the sign-in has answered: the change waits until the cloud knows who sends it.
    await enqueueOutboxOperation(
      { ...change, clientMutationId, profileId, userId, idempotencyKey, payload: { customer } },
      [{ storeName: "customers", record: prepareRecord("customers", storeId, copy) }],
    );
    // Saved all the same when the account changed meanwhile, but nothing for the next one to see.
    if (epoch !== shell.getScope().epoch) return customer;
    showCustomer(customer);
    if (!deferSync) shell.sendNow();
    return customer;
  };

  /** Takes over what is known of a customer from elsewhere, such as the cloud. */
  function upsertCustomerInState(given: Partial<CustomerRecord>): void {
    const id = toText(given.id).trim();
    const storeId = toText(given.storeId).trim() || shell.getScope().storeId;
    if (!id || !storeId) return;
    const customer = showCustomer({ ...given, id, storeId });
    void cacheStoreScopedRecord("customers", storeId, customer).catch(() => {});
  }

  return { saveCustomerLocalFirst, upsertCustomerInState };
}
