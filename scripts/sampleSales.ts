/*
 * Fills a store's account with made-up completed sales, spread evenly over the week before now.
 * The sample catalog gives the products, and a sale's position alone picks its goods, quantities,
 * buyer and payment method, so only the dates move between runs. All sales are written within one
 * database change.
 */
import type { Database } from "../backend/database";
import { accountDataPath, PlainDocuments } from "../backend/plainDocuments";
import { shopGoods } from "../backend/samples/catalog";
import { createSampleProducts } from "../backend/samples/products";
import { normalizeSaleItem } from "../src/sales/records/saleItems";

const DAY_MS = 86_400_000;
const DAYS = 7;
const SALES_A_DAY = 9;
const BUYERS = ["Marta Rincón", "Jairo Bernal", "General", "Sofía Cárdenas"];
const METHODS = ["Efectivo", "Efectivo", "Transferencia"];

/** Adds a week of sales to the sample store. They always have the same products and buyers. */
export async function addSampleSales(database: Database, { uid, storeId }: { uid: string; storeId: string }) {
  const now = Date.now();
  // Products without a price above zero, or with variants to choose from, are left out.
  const goods = createSampleProducts(shopGoods, { storeId, createdAt: new Date(now).toISOString() }).filter(
    ({ price, variants }) => Number(price) > 0 && !variants?.length,
  );
  await database.change((draft) => {
    const account = new PlainDocuments(draft, accountDataPath(uid));
    // Place 0 is the newest sale, QV-1063, dated now; place 62 is the oldest, QV-1001, 62 / 9 ≈
    // 6.9 days back.
    for (let place = 0; place < DAYS * SALES_A_DAY; place++) {
      // Three lines a sale. Place 4 takes goods 20, 31 and 42, wrapped round the list's length, in
      // quantities 2, 3 and 1.
      const items = [0, 1, 2].map((line) =>
        normalizeSaleItem({ ...goods[(place * 5 + line * 11) % goods.length], quantity: 1 + ((place + line) % 3) }),
      );
      const date = new Date(now - (place / SALES_A_DAY) * DAY_MS).toISOString();
      const id = `muestra-${place}`;
      account.set("sales", id, {
        id,
        storeId,
        orderNumber: `QV-${1_000 + DAYS * SALES_A_DAY - place}`,
        date,
        createdAt: date,
        status: "completed",
        customerName: BUYERS[place % BUYERS.length],
        paymentMethod: METHODS[place % METHODS.length],
        items,
        total: items.reduce((sum, { price, quantity }) => sum + price * quantity, 0),
      });
    }
  });
}
