import { doc, updateDoc } from "firebase/firestore";
import { httpsCallable } from "firebase/functions";
import { afterAll, expect, test } from "vitest";
import type { DishAvailability, MenuAvailability } from "../../src/goods/menu/menuAvailability";
import { PlainDocuments } from "../plainDocuments";
import { startBackend } from "../startBackend";
import { connectClient } from "../testing/connectClient";
import { withStore } from "../testing/storeData";

const backend = await startBackend({ port: 0 });
const owner = await connectClient(backend, { email: "kitchen@quorvi.test" });
const guest = await connectClient(backend);
afterAll(async () => {
  await Promise.all([owner.close(), guest.close()]);
  await backend.close();
});

const recipe = { enabled: true, ingredients: [{ groupId: "pantry", componentId: "corn", quantity: 2 }] };
const soup = { productId: "soup", recipe };
const inKitchen = (stock: number) => ({ name: "Despensa", componentItems: [{ id: "corn", name: "Maíz", stock }] });

/** Returns what a guest's page is told, such as "soup 3". */
async function askKitchen(): Promise<string[]> {
  const ask = httpsCallable<object, MenuAvailability>(guest.functions, "restaurantPublicMenuAvailability");
  const { products, version } = (await ask({ catalogId: "fonda" })).data;
  expect((await ask({ catalogId: "fonda", version })).data).toEqual({ products: [], version });
  const describe = ({ productId, stock, restaurantSoldOut, restaurantMenu }: DishAvailability) =>
    `${productId} ${restaurantSoldOut ? `sold out ${restaurantMenu?.availabilityReason ?? ""}`.trim() : stock}`;
  return products.map(describe).sort();
}

test("guests learn what the kitchen is out of, whoever sells it or calls it so", async () => {
  const change = <Result>(use: Parameters<typeof withStore<Result>>[2]) => withStore(backend, owner.uid, use);
  await backend.database.change((draft) =>
    new PlainDocuments(draft, "").set("public_catalogs", "fonda", { ownerUid: owner.uid, storeId: "s1" }),
  );
  await change((account) => {
    const restaurant = { enabled: true, productGastronomyProfiles: [soup] };
    account.set("stores", "s1", { name: "Fonda Alma", businessType: "restaurant", restaurant });
    account.set("inventory", "pantry", { storeId: "s1", componentGroup: true, ...inKitchen(6) });
    account.set("inventory", "soup", {
      storeId: "s1",
      name: "Ajiaco",
      stock: 0,
      images: ["data:image/png;base64,AAAA"],
    });
    account.set("inventory", "juice", { storeId: "s1", name: "Jugo", stock: 9 });
    account.set("inventory", "hidden", { storeId: "s1", name: "Caldo", stock: 9, published: false });
    account.set("inventory", "elsewhere", { storeId: "s2", name: "Torta", stock: 9 });
  });
  expect(await askKitchen()).toEqual(["juice 9", "soup 3"]);

  await change((account) => account.update("inventory", "pantry", inKitchen(1)));
  const juice = doc(owner.db, `artifacts/QUORVI/accounts/${owner.uid}/public/data/inventory/juice`);
  await updateDoc(juice, { restaurantSoldOut: true });
  expect(await askKitchen()).toEqual(["juice sold out", "soup sold out Ingrediente agotado"]);

  await change((account) => {
    account.delete("inventory", "juice");
    account.update("inventory", "elsewhere", { storeId: "s1" });
    account.merge("stores", "s1", { restaurant: { productGastronomyProfiles: [] } });
  });
  expect(await askKitchen()).toEqual(["elsewhere 9", "soup 0"]);
});
