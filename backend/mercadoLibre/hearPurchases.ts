import type { RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Purchase, SellerAccount } from "../services/marketplace";
import { receivePurchase, setAsidePurchase } from "./arrivals";
import { askMarketplace, type MarketplaceLine, meetSeller } from "./askMarketplace";
import { findKnownSeller, noteSeller } from "./knownSellers";

/**
 * Asks for all purchases that the shop hasn't heard of, and receives them. The time until which they are heard is noted
 * at the end: after a failure they come again, and those that have arrived change nothing.
 */
export async function hearPurchases(line: MarketplaceLine, account: SellerAccount): Promise<void> {
  const seller = (await line.change((draft) => findKnownSeller(draft, account))) ?? (await meetSeller(line, account));
  const purchases = await askMarketplace(line, account, (marketplace) =>
    marketplace.listPurchases(account, seller.heardUntil),
  );
  for (const purchase of purchases) {
    const isConnected = await receive(line.change, account, purchase);
    // They are for when the account comes back.
    if (!isConnected) return;
  }
  const times = [seller.heardUntil, ...purchases.map(({ changedAt }) => changedAt)];
  await line.change((draft) => noteSeller(draft, account, { heardUntil: times.sort().at(-1), isSilent: false }));
}

/** Receives a purchase. If that fails, it is set aside, so that the others don't have to wait. */
async function receive(change: RunChange, account: SellerAccount, purchase: Purchase): Promise<boolean> {
  try {
    return await change((draft) => receivePurchase(draft, account, purchase));
  } catch (error) {
    if (error instanceof ServiceError && error.status === "UNAVAILABLE") throw error;
    console.warn("A purchase on the marketplace was set aside:", error);
    return change((draft) => setAsidePurchase(draft, account, purchase));
  }
}
