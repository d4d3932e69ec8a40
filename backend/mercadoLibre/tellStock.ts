import { hasSameContent } from "../../src/core/rules/fingerprint";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { Listing } from "../services/marketplace";
import { askMarketplace, type MarketplaceLine } from "./askMarketplace";
import { type Connection, findOpenConnection, saveConnection, tellsStock } from "./connections";
import { hearPurchases } from "./hearPurchases";
import { findKnownSeller } from "./knownSellers";
import { BLOCKED, joinRows, observe, openPlace, type RowStock, readShopStock, type ShopStock } from "./linkedStock";
import { findLink, listItemIds, type ProductLink, saveLink, type ToldStock } from "./links";

/** How often a product's stock is sent again because buyers were quicker. */
const MOST_TRIES = 5;

/**
 * Sends the shop's current stock of a product to the marketplace, so that nobody can buy a unit that is sold already:
 *
 *     read its listings → hear of all purchases → count what the shop has → set it, if the listings are still the same
 *
 * Whatever fails on the way can be repeated. Until the result is noted, a link that waits goes on waiting.
 */
export async function tellStock(line: MarketplaceLine, link: ProductLink): Promise<void> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const listings = await askMarketplace(line, link, (marketplace) =>
      marketplace.findListings(link, listItemIds(link)),
    );
    await hearPurchases(line, link);
    const stock = await line.change((draft) => readStock(draft, link));
    if (!stock) return;
    const told = await sendStock(line, stock, listings);
    if (told) return line.change((draft) => noteTold(draft, stock, told));
  }
  throw new ServiceError("UNAVAILABLE", "Están llegando ventas de Mercado Libre. Intenta de nuevo en un momento.");
}

interface LinkedStock {
  connection: Connection;
  link: ProductLink;
  stocks: ShopStock[];
  /** The warehouses that held the shop's stock before. Nothing may be for sale there any more. */
  leftWarehouseIds: readonly string[];
}

/** Returns undefined if the marketplace shouldn't be told, or if the product isn't linked like this any more. */
function readStock(draft: Draft, { productId, rows, ...account }: ProductLink): LinkedStock | undefined {
  const connection = findOpenConnection(draft, account);
  const link = connection && findLink(draft, connection, productId);
  if (!link || !tellsStock(connection) || !hasSameContent(link.rows, rows)) return undefined;
  const { leftWarehouseIds = [] } = findKnownSeller(draft, connection) ?? {};
  return { connection, link, stocks: readShopStock(draft, link), leftWarehouseIds };
}

/** Returns undefined if a listing has changed since it was read. */
async function sendStock(
  line: MarketplaceLine,
  stock: LinkedStock,
  listings: readonly Listing[],
): Promise<ToldStock | undefined> {
  const rows: RowStock[] = [];
  for (const each of stock.stocks) {
    const row = await sendRow(line, stock, { ...each, ...openPlace(listings, each.row) });
    if (!row) return undefined;
    rows.push(row);
  }
  return joinRows(rows);
}

async function sendRow(
  line: MarketplaceLine,
  { connection, link, leftWarehouseIds }: LinkedStock,
  { row, stock, problem, place, refusal }: ShopStock & ReturnType<typeof openPlace>,
): Promise<RowStock | undefined> {
  const refuse = (reason: string) => ({ ...observe(place, connection, stock), editable: null, refusal: reason });
  if (!place || refusal) return refuse(refusal);
  const left = leftWarehouseIds.map((id) => [id, 0]);
  const units = { ...Object.fromEntries(left), [connection.warehouseId]: Math.max(0, stock - place.full) };
  const asked = { itemId: row.itemId, variationId: row.variationId, version: place.version };
  const answer = await askMarketplace(line, link, (marketplace) =>
    marketplace.setUnits(link, asked, units).catch((error) => {
      if (error instanceof ServiceError) return "refused" as const;
      throw error;
    }),
  );
  if (answer === "outdated") return undefined;
  if (answer === "refused") return refuse(BLOCKED);
  if (answer !== "unconfirmed") return { ...observe(answer, connection, stock), refusal: problem };
  const sent = { ...place, units: { ...place.units, ...units } };
  return { ...observe(sent, connection, stock), observed: null, refusal: problem };
}

/** The link goes on waiting if the shop has other stock by now, or keeps it in another warehouse. */
function noteTold(draft: Draft, { connection, link }: LinkedStock, told: ToldStock): void {
  const current = readStock(draft, link);
  if (!current) return;
  const isSame = current.stocks.every(({ stock }, index) => stock === told.stocks[index]);
  const isWaiting = !isSame || current.connection.warehouseId !== connection.warehouseId;
  saveLink(draft, { ...current.link, told, isWaiting });
  saveConnection(draft, { ...current.connection, lastSyncAt: draft.now });
}
