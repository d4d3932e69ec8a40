import { type DocumentReference, deleteField, FieldValue } from "firebase/firestore";
import type { InventoryMutationRequest, InventoryMutationWrite } from "../../core/backend/inventoryMutation";
import { asArray, toText } from "../../core/rules/text";

interface TransactionOptions extends Partial<Omit<InventoryMutationRequest, "inventoryDeltas" | "writes">> {
  client?: { commitInventoryMutation?: (request: InventoryMutationRequest) => Promise<unknown> };
}

interface WriteOptions {
  merge?: boolean;
  /**
   * Values that fields of the document must still have. If one differs, nothing of the operation is written. Null stands
   * for a field that is missing; undefined expects nothing.
   */
  precondition?: { fieldEquals?: Readonly<Record<string, unknown>> };
}

type WrittenDocument = Pick<DocumentReference, "path">;

/**
 * Collects the records that one business operation writes and the stock that it moves. Either all of it is saved, or
 * nothing.
 */
export interface InventoryTransactionClient {
  set(reference: WrittenDocument, data: object, options?: WriteOptions): void;
  update(reference: WrittenDocument, data: object, options?: Pick<WriteOptions, "precondition">): void;
  delete(reference: WrittenDocument, options?: Pick<WriteOptions, "precondition">): void;
  setInventoryDeltas(deltas: readonly object[]): void;
  commit(): Promise<unknown>;
}

export function createInventoryTransactionClient({
  client,
  ...options
}: TransactionOptions): InventoryTransactionClient {
  const writes: InventoryMutationWrite[] = [];
  let inventoryDeltas: readonly object[] = [];
  const record = (
    reference: WrittenDocument,
    mode: InventoryMutationWrite["mode"],
    data?: object,
    { merge, precondition }: WriteOptions = {},
  ) => {
    writes.push({
      ...parseInventoryWriteReference(reference),
      mode,
      ...(data && { data: encodeInventoryWriteValue(data) as object }),
      merge: merge === true,
      ...normalizeWritePrecondition(precondition),
    });
  };

  return {
    set: (reference, data, writeOptions) => record(reference, "set", data, writeOptions),
    update: (reference, data, writeOptions) => record(reference, "update", data, { ...writeOptions, merge: false }),
    delete: (reference, writeOptions) => record(reference, "delete", undefined, writeOptions),
    setInventoryDeltas(deltas) {
      inventoryDeltas = asArray(deltas) as object[];
    },
    async commit() {
      if (!client?.commitInventoryMutation) throw new Error("inventory-transaction-client-unavailable");
      const request: InventoryMutationRequest = {
        ownerUid: "",
        storeId: "",
        profileId: "",
        source: "pos",
        promotionCampaignId: "",
        promotionChannel: "pos",
        promotionPaymentMethod: "",
        ...options,
        idempotencyKey: "",
        inventoryDeltas,
        writes,
      };
      const idempotencyKey = options.idempotencyKey || buildDefaultKey(request);
      try {
        return await client.commitInventoryMutation({ ...request, idempotencyKey });
      } catch (error) {
        throw explainFailure(error);
      }
    },
  };
}

const TRANSACTIONS = ["sales", "orders", "layaways"];

/** Names the operation after the sale, order or credit that it is about. */
function buildDefaultKey({ source, storeId, writes }: InventoryMutationRequest): string {
  const primary = writes.find(({ collectionName }) => TRANSACTIONS.includes(collectionName)) ?? writes[0];
  return [source, storeId, primary?.collectionName || "inventory", primary?.id || "mutation"].join(":");
}

/** Adds the cloud's own message to the error, to be shown to the person who sold. */
function explainFailure(error: unknown): unknown {
  if (typeof error !== "object" || error === null) return error;
  const failure = error as { message?: unknown; quorviInventorySyncMessage?: unknown };
  failure.quorviInventorySyncMessage ||=
    toText(failure.message) || "No se pudo confirmar el inventario de forma segura.";
  return failure;
}

/** Throws for a record outside of the account's own collections, which can't be part of an operation. */
function parseInventoryWriteReference({ path }: WrittenDocument): { collectionName: string; id: string } {
  const segments = toText(path).split("/").filter(Boolean);
  const data = segments.findIndex((segment, index) => segment === "data" && segments[index - 1] === "public");
  const [collectionName, id, ...deeper] = data < 0 ? [] : segments.slice(data + 1);
  if (!collectionName || !id || deeper.length > 0) throw new Error("inventory-transaction-reference-invalid");
  return { collectionName, id };
}

/**
 * Replaces the SDK's marker for deleted fields, which nothing else understands, and leaves out undefined values, which
 * would be sent as null.
 */
function encodeInventoryWriteValue(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(encodeInventoryWriteValue);
  if (typeof value !== "object" || value === null) return value;
  if (value instanceof FieldValue && value.isEqual(deleteField())) return { __quorviFieldDelete: true };
  const prototype = Object.getPrototypeOf(value);
  if (prototype !== Object.prototype && prototype !== null) return value;
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return Object.fromEntries(members.map(([name, member]) => [name, encodeInventoryWriteValue(member)]));
}

function normalizeWritePrecondition(
  precondition: WriteOptions["precondition"],
): Pick<InventoryMutationWrite, "precondition"> {
  const expected = Object.entries(precondition?.fieldEquals ?? {}).filter(([, value]) => value !== undefined);
  if (expected.length === 0) return {};
  const fieldEquals = Object.fromEntries(expected.map(([name, value]) => [name, encodeInventoryWriteValue(value)]));
  return { precondition: { fieldEquals } };
}
