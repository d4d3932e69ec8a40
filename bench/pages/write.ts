import { signInAnonymously } from "firebase/auth";
import { setDoc } from "firebase/firestore";
import { ownerDoc } from "../../src/core/backend/accountPaths";
import { backendAuth } from "../../src/core/backend/backendAuth";
import { firebaseWebConfig, localBackend } from "../../src/core/settings/backendSettings";

declare global {
  interface Window {
    timeWrites: typeof timeWrites;
  }
}

const sale = { id: "sale", total: 75_694, items: [{ name: "Café de origen 500 g", quantity: 2, price: 18_500 }] };
const saleFields = {
  id: { stringValue: sale.id },
  total: { integerValue: String(sale.total) },
  items: {
    arrayValue: {
      values: sale.items.map(({ name, quantity, price }) => ({
        mapValue: {
          fields: {
            name: { stringValue: name },
            quantity: { integerValue: String(quantity) },
            price: { integerValue: String(price) },
          },
        },
      })),
    },
  },
};

/** Writes the same record alternately through the SDK and by a bare request. */
async function timeWrites(rounds: number): Promise<{ ours: number[]; baseline: number[] }> {
  const { user } = await signInAnonymously(backendAuth);
  const token = await user.getIdToken();
  const reference = ownerDoc(user.uid, "sales", "sale");
  const database = `projects/${firebaseWebConfig.projectId}/databases/(default)`;
  const update = { name: `${database}/documents/${reference.path}`, fields: saleFields };

  const writeThroughSdk = () => setDoc(reference, sale);
  const writeBare = async () => {
    const response = await fetch(new URL(`/v1/${database}/documents:commit`, localBackend), {
      method: "POST",
      headers: { Authorization: `Bearer ${token}` },
      body: JSON.stringify({ writes: [{ update }] }),
    });
    if (!response.ok) throw new Error(await response.text());
  };

  const times = { ours: [] as number[], baseline: [] as number[] };
  await writeThroughSdk();
  await writeBare();
  for (let round = 0; round < rounds; round++) {
    times.ours.push(await timeOf(writeThroughSdk));
    times.baseline.push(await timeOf(writeBare));
  }
  return times;
}

async function timeOf(task: () => Promise<void>): Promise<number> {
  const start = performance.now();
  await task();
  return performance.now() - start;
}

window.timeWrites = timeWrites;
