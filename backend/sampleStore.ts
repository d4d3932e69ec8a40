import type { Database } from "./database";
import { accountDataPath, PlainDocuments } from "./plainDocuments";

const STORE_ID = "la-esquina";

/** Gives an account its sample store, once: what its owner changed since stays. */
export async function addSampleStore(
  database: Database,
  { uid, name, email }: { uid: string; name: string; email: string },
): Promise<void> {
  const createdAt = new Date().toISOString();
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(uid));
    if (account.get("users", uid)) return;
    account.set("users", uid, { uid, role: "master", storeId: STORE_ID, name, email, createdAt });
    account.set("stores", STORE_ID, {
      id: STORE_ID,
      name: "La Esquina",
      address: "Calle 45 # 13-20, Bogotá",
      primaryColor: "#0f766e",
      countryCode: "CO",
      countryName: "Colombia",
      currencyCode: "COP",
      currencySymbol: "$",
      createdAt,
    });
  });
}
