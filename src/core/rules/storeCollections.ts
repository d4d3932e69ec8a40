import { asArray, toText } from "./text";

/** What the cloud keeps of a store, by collection. */
export const storeDataCollections = [
  "inventory",
  "customers",
  "sales",
  "finances",
  "discount_requests",
  "stores",
  "users",
  "profiles",
  "shifts",
  "saved_carts",
  "authorization_logs",
  "layaways",
  "orders",
  "suppliers",
  "supplier_purchases",
  "supplier_payables",
  "supplier_payments",
  "support_chats",
  "internal_chats",
] as const;

export type StoreCollection = (typeof storeDataCollections)[number];

/** Where the cloud notes which changes it has taken from the devices. */
export const TAKEN_CHANGES = "taken_changes";

const CHATS = ["support_chats", "internal_chats"] as const;

/** What each part of the application must have loaded before it can show anything. */
const moduleCollections: Record<string, readonly StoreCollection[]> = {
  pos: [
    "inventory",
    "customers",
    "sales",
    "finances",
    "discount_requests",
    "shifts",
    "saved_carts",
    "authorization_logs",
    "orders",
    ...CHATS,
  ],
  orders: ["orders", "sales", ...CHATS],
  customOrders: ["orders", ...CHATS],
  inventory: ["inventory", "sales", "suppliers", ...CHATS],
  suppliers: [
    "suppliers",
    "supplier_purchases",
    "supplier_payables",
    "supplier_payments",
    "inventory",
    "finances",
    ...CHATS,
  ],
  trends: ["inventory", "sales", ...CHATS],
  crm: ["customers", "sales", ...CHATS],
  finances: ["sales", "finances", "inventory", "orders", ...CHATS],
  fiados: ["layaways", ...CHATS],
  catalog: ["inventory", ...CHATS],
  support: ["support_chats"],
  internalChat: ["internal_chats"],
  admin: [
    "inventory",
    "customers",
    "sales",
    "finances",
    "discount_requests",
    "shifts",
    "saved_carts",
    "authorization_logs",
    "layaways",
    "orders",
    ...CHATS,
  ],
};

export function getModuleCollections(moduleKey = "pos"): StoreCollection[] {
  return Object.hasOwn(moduleCollections, moduleKey) ? [...(moduleCollections[moduleKey] ?? [])] : [];
}

/** One stored record, wherever it is. */
export interface CollectionRef {
  collectionName: string;
  id: string;
}

export function toCollectionRef(collectionName: string): (record: { id?: unknown }) => CollectionRef {
  return ({ id }) => ({ collectionName, id: toText(id) });
}

export function dedupeCollectionRefs(refs: CollectionRef[]): CollectionRef[] {
  const seen = new Set<string>();
  return refs.filter(({ collectionName, id }) => {
    const key = `${collectionName}/${id}`;
    if (!collectionName || !id || seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}

/** The lists that the application holds, as far as a profile can own something in them. */
interface OwnedRecords {
  profiles: ProfileRecordOwner[];
  sales: ProfileRecordOwner[];
  finances: ProfileRecordOwner[];
  discountRequests: ProfileRecordOwner[];
  shifts: ProfileRecordOwner[];
  authorizationLogs?: ProfileRecordOwner[];
  layaways?: ProfileRecordOwner[];
  orders?: ProfileRecordOwner[];
}

interface ProfileRecordOwner {
  id?: unknown;
  profileId?: unknown;
  sellerId?: unknown;
  cashierId?: unknown;
  restaurantMode?: unknown;
}

/** The fields by which a record is a profile's. */
export const profileOwnerFields = {
  sales: ["sellerId", "profileId"],
  finances: ["profileId"],
  discount_requests: ["cashierId"],
  shifts: ["profileId"],
  authorization_logs: ["profileId", "cashierId"],
  layaways: ["sellerId"],
  orders: ["sellerId", "profileId"],
} as const satisfies Partial<Record<StoreCollection, readonly (keyof ProfileRecordOwner)[]>>;

export type ProfileOwnedCollection = keyof typeof profileOwnerFields;

/** Everything that goes when a profile is deleted with its records. */
export function collectProfileRecordRefs(
  profileId: string,
  { profiles, sales, finances, discountRequests, shifts, authorizationLogs, layaways, orders }: OwnedRecords,
  includesProfile = true,
): CollectionRef[] {
  const find = (collectionName: ProfileOwnedCollection, records: ProfileRecordOwner[] | undefined) =>
    asArray(records)
      .filter((record) => profileOwnerFields[collectionName].some((field) => record[field] === profileId))
      .map(toCollectionRef(collectionName));
  return [
    ...(includesProfile ? profiles.filter(({ id }) => id === profileId).map(toCollectionRef("profiles")) : []),
    ...find("sales", sales),
    ...find("finances", finances),
    ...find("discount_requests", discountRequests),
    ...find("shifts", shifts),
    ...find("authorization_logs", authorizationLogs),
    ...find("layaways", layaways),
    // A restaurant's are its kitchen's and its guests', whoever took them down: no device deletes one.
    ...find(
      "orders",
      asArray(orders).filter(({ restaurantMode }) => restaurantMode !== true),
    ),
  ];
}
