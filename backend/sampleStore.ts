import type { Database } from "./database";
import { readDocument, writeDocument } from "./firestore/documents";
import { encodeFields } from "./firestore/values";

/** Gives an account its sample store, once: what its owner changed since stays. */
export async function addSampleStore(database: Database, owner: { uid: string; name: string; email: string }) {
  const data = `artifacts/QUORVI/accounts/${owner.uid}/public/data`;
  const createdAt = new Date().toISOString();
  const documents = {
    [`${data}/users/${owner.uid}`]: {
      uid: owner.uid,
      role: "master",
      storeId: "la-esquina",
      name: owner.name,
      email: owner.email,
      createdAt,
    },
    [`${data}/stores/la-esquina`]: {
      id: "la-esquina",
      name: "La Esquina",
      address: "Calle 45 # 13-20, Bogotá",
      primaryColor: "#0f766e",
      countryCode: "CO",
      countryName: "Colombia",
      currencyCode: "COP",
      currencySymbol: "$",
      createdAt,
    },
  };
  await database.change((draft) => {
    if (readDocument(draft, `${data}/users/${owner.uid}`)) return;
    for (const [path, record] of Object.entries(documents)) writeDocument(draft, path, encodeFields(record));
  });
}
