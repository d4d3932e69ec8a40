import type { RunChange } from "../draft";
import { ServiceError } from "../errors";
import type { Marketplace, SellerAccount } from "../services/marketplace";
import { type KnownSeller, keepSeller, noteSeller } from "./knownSellers";

/** What functions and followers need to ask the marketplace between two changes. */
export interface MarketplaceLine {
  change: RunChange;
  marketplace: Marketplace;
}

/**
 * Asks the marketplace about a store's account. If it doesn't answer, or refuses to, the channel's page says so from
 * then on.
 */
export async function askMarketplace<Answer>(
  { change, marketplace }: MarketplaceLine,
  account: SellerAccount,
  ask: (marketplace: Marketplace) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await ask(marketplace);
  } catch (error) {
    const isNew = await change((draft) => noteSeller(draft, account, { isSilent: true }));
    if (isNew) console.warn("The marketplace doesn't answer:", error);
    if (error instanceof ServiceError) throw error;
    const message = "Mercado Libre no responde en este momento. Intenta de nuevo en unos minutos.";
    throw new ServiceError("UNAVAILABLE", message);
  }
}

/** Asks for the seller's name and warehouses, and remembers them. */
export async function meetSeller(line: MarketplaceLine, account: SellerAccount): Promise<KnownSeller> {
  const description = await askMarketplace(line, account, (marketplace) => marketplace.describeSeller(account));
  return line.change((draft) => keepSeller(draft, account, description));
}
