import type { PlainRecord } from "../backend/firestore/values";
import { openOwnerCloud } from "./ownerCloud";
import { createOwner, type Person } from "./signIn";

const PHOTOGRAPHED = new Set(["Aceite de girasol 900 ml", "Agua 600 ml", "Aguacate", "Arroz 500 g"]);

/**
 * Creates an owner whose sample store has photos of only a few products. The first publication scales and uploads each
 * photo, which takes longer than most tests of what comes after it. `catalogPage` publishes all of them.
 */
export async function createPublisher(email: string): Promise<Person> {
  const owner = await createOwner(email);
  const cloud = await openOwnerCloud(owner);
  const plain = (await cloud.list("inventory")).filter(({ name }) => !PHOTOGRAPHED.has(String(name)));
  const withoutPhoto = { image: "", images: [] };
  await Promise.all(
    plain.map(({ id, variants }) => {
      const plainVariants = (variants as PlainRecord[]).map((variant) => ({ ...variant, ...withoutPhoto }));
      return cloud.write("inventory", String(id), { ...withoutPhoto, variants: plainVariants });
    }),
  );
  return owner;
}
