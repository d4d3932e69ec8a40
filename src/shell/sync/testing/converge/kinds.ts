import type { SyncedCollection } from "../../../../core/backend/collectionSettings";
import type { Application } from "../buildApplication";

/** A kind of record that people fill in, and how they do it. */
export interface Kind {
  collection: SyncedCollection | "imports";
  /** The fields without which the record is a fragment. */
  required: readonly string[];
  make(application: Application, id: string): Promise<unknown>;
  /** Two fields, which two people correct; undefined where nobody can correct any. */
  fields?: readonly [string, string];
  /** Corrects the fields. Returns false where the device doesn't know the record. */
  correct?(application: Application, id: string, typed: Record<string, string>): Promise<boolean>;
  remove?(application: Application, id: string): Promise<unknown>;
}

export type EditableKind = Kind & Required<Pick<Kind, "fields" | "correct">>;

export const kinds = {
  customer: {
    collection: "customers",
    required: ["name", "document", "createdAt"],
    make: (application, id) =>
      application.saveCustomerLocalFirst({ id, name: "Rosa Prieto", document: "1020304050", address: "Calle 1" }),
    fields: ["neighborhood", "address"],
    correct: (application, id, typed) => application.correctCustomer(id, typed),
    remove: (application, id) => application.deleteRecord("customers", id),
  },
  supplier: {
    collection: "suppliers",
    required: ["name", "createdAt"],
    make: (application, id) => application.saveSupplier({ id, name: "Café del Sur", phone: "300" }),
    fields: ["notes", "contactName"],
    correct: (application, id, typed) => application.correctSupplier(id, typed),
  },
  product: {
    collection: "inventory",
    required: ["name", "price", "stock", "createdAt"],
    make: (application, id) => application.addProduct(id, { name: "Té", price: "1000", cost: "600", stock: "5" }),
    fields: ["description", "name"],
    correct: async (application, id, typed) => Boolean(await application.changeProduct(id, () => typed)),
    remove: (application, id) => application.deleteRecord("inventory", id),
  },
  account: {
    collection: "finances",
    required: ["walletName", "type", "walletId", "createdAt"],
    make: (application, id) => application.saveAccount(id, { name: "Nequi", openingBalance: "5000" }),
    fields: ["walletImageUrl", "walletName"],
    correct: async (application, id, { walletImageUrl: imageUrl, walletName: name }) => {
      const typed = { ...(imageUrl && { imageUrl }), ...(name && { name }) };
      return (await application.saveAccount(id, typed)) === "Cuenta financiera guardada.";
    },
  },
  withdrawal: {
    collection: "finances",
    required: ["amount", "type", "createdAt"],
    make: (application, id) =>
      application.persistFinanceLocalFirst({ id, type: "withdrawal", amount: 5_000, date: new Date().toISOString() }),
    remove: (application, id) => application.deleteRecord("finances", id),
  },
  import: {
    collection: "imports",
    required: ["name", "items", "createdAt"],
    make: (application, id) => application.saveImport({ id, name: "Lámparas de Yiwu" }),
    fields: ["notes", "name"],
    correct: (application, id, typed) => application.correctImport(id, typed),
    remove: (application, id) => application.deleteImport(id),
  },
} satisfies Record<string, Kind>;
