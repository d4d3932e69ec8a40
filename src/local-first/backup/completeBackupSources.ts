import { getDocFromServer, query, where } from "firebase/firestore";
import {
  ownerCollection,
  ownerDoc,
  publicCatalogOrdersCollection,
  publicCatalogsCollection,
  publicCustomerFormsCollection,
} from "../../core/backend/accountPaths";
import { supportChatClient } from "../../core/backend/backendClients";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { toFields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import type { LocalDbRecord } from "../localDatabase";
import { continueAfterCursor, readFirestorePages, readStoreCollectionBaseline } from "../pagedReads";
import type { BackupCoverage } from "./migrationPackage";

export const completeBackupCollections: readonly string[] = [
  ...["inventory", "customers", "sales", "finances", "discount_requests", "shifts", "saved_carts"],
  ...["authorization_logs", "layaways", "orders", "suppliers", "supplier_purchases", "supplier_payables"],
  ...["supplier_payments", "internal_chats", "imports", "finance_debts", "inventory_verifications", "profiles"],
];

const PUBLIC_COLLECTIONS = {
  public_catalogs: publicCatalogsCollection,
  public_catalog_orders: publicCatalogOrdersCollection,
  public_customer_forms: publicCustomerFormsCollection,
};

const SUPPORT_MESSAGE_LIMIT = 300;

interface CompleteBackupRequest {
  storeId: string;
  ownerUid: string;
  profileId: string;
  /** The store's talk with Quorvi's support, as far as this device knows it. */
  supportThread?: LocalDbRecord;
  /** Who changed which stock, from this device's own notes. */
  stockAudit: object[];
}

interface CloudQuestion {
  source: string;
  collection: string;
  required: boolean;
  read: () => Promise<LocalDbRecord[]>;
}

/**
 * All that the cloud has of a store, read anew. A question that fails is noted: whoever wants a whole backup looks whether
 * a required one is among them.
 */
export async function collectCompleteStoreBackupSources(request: CompleteBackupRequest) {
  if (!request.storeId) throw new Error("backup-store-id-required");
  if (!request.ownerUid) throw new Error("backup-owner-id-required");
  const collections: Record<string, LocalDbRecord[]> = {};
  const coverage: BackupCoverage[] = [];
  const ask = async ({ read, ...question }: CloudQuestion) => {
    try {
      const rows = await read();
      collections[question.collection] = rows;
      coverage.push({ ...question, status: "complete", records: rows.length });
    } catch (error) {
      const { code } = toFields(error);
      coverage.push({ ...question, status: "failed", errorCode: (toText(code) || "read-failed").slice(0, 80) });
    }
  };
  await Promise.all(listQuestions(request).map(ask));
  return { collections, coverage };
}

const FOR_SOME_DEVICES = ["account:profiles", "public:public_catalog_orders", "public:public_customer_forms"];

/**
 * What the cloud keeps from a device of the staff: who works in the store, with the hashes of their PINs, and what buyers
 * send to others. The copy is made without it, and says so.
 */
export const listWithheldSources = (coverage: readonly BackupCoverage[]): string[] =>
  coverage
    .filter(({ source, errorCode }) => FOR_SOME_DEVICES.includes(source) && errorCode === "permission-denied")
    .map(({ source }) => source);

function listQuestions({ storeId, ownerUid, ...request }: CompleteBackupRequest): CloudQuestion[] {
  const ofAccount = (collection: string, read: CloudQuestion["read"], required = true): CloudQuestion => ({
    source: `account:${collection}`,
    collection,
    required,
    read: whileOnline(read),
  });
  return [
    ...completeBackupCollections.map((name) => ofAccount(name, () => readAccountRows(ownerUid, name, storeId))),
    ofAccount("stock_movements", () => readAccountRows(ownerUid, "stock_movements", storeId), false),
    ofAccount("stores", async () => {
      const store = await readAccountRecord(ownerUid, "stores", storeId);
      if (!store.length) throw new Error("backup-store-missing");
      return store;
    }),
    ofAccount("users", () => readAccountRecord(ownerUid, "users", ownerUid), false),
    ...Object.entries(PUBLIC_COLLECTIONS).map(([collection, open]) => ({
      source: `public:${collection}`,
      collection,
      required: true,
      read: whileOnline(async () => {
        // A device of the staff may ask about its own store only.
        const ofStore = query(open(), where("ownerUid", "==", ownerUid), where("storeId", "==", storeId));
        return (await readFirestorePages({ buildQuery: continueAfterCursor(ofStore) })).rows;
      }),
    })),
    {
      source: "backend:support_messages",
      collection: "support_chats",
      required: false,
      read: whileOnline(() => readSupportThread(storeId, ownerUid, request)),
    },
    {
      source: "local:inventory_stock_audit",
      collection: "inventory_stock_audit",
      required: false,
      read: async () => request.stockAudit as LocalDbRecord[],
    },
  ];
}

/** The SDK would try for a while, with somebody waiting. */
const whileOnline =
  <Answer>(read: () => Promise<Answer>) =>
  async () => {
    if (!isDeviceOnline()) throw Object.assign(new Error("offline"), { code: "unavailable" });
    return read();
  };

async function readAccountRows(ownerUid: string, name: string, storeId: string): Promise<LocalDbRecord[]> {
  const { rows } = await readStoreCollectionBaseline({ collectionRef: ownerCollection(ownerUid, name), storeId });
  return rows;
}

async function readAccountRecord(ownerUid: string, name: string, id: string): Promise<LocalDbRecord[]> {
  const record = await getDocFromServer(ownerDoc(ownerUid, name, id));
  return record.exists() ? [{ ...record.data(), id: record.id }] : [];
}

async function readSupportThread(
  storeId: string,
  ownerUid: string,
  { profileId, supportThread }: Pick<CompleteBackupRequest, "profileId" | "supportThread">,
): Promise<LocalDbRecord[]> {
  const thread = { ownerUid, threadId: storeId, storeId };
  const { messages = [] } = await supportChatClient.listMessages({
    ...thread,
    profileId,
    limit: SUPPORT_MESSAGE_LIMIT,
  });
  if (!messages.length && !supportThread) return [];
  return [{ ...supportThread, id: firstText(supportThread?.id, storeId), storeId, messages }];
}
