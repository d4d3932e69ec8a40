import { isRecord, toFields } from "../../core/rules/cloudValues";
import { toTimestampMs } from "../../core/rules/timestamps";
import { getQuoteCarrierKey, normalizeCarrierKey } from "../../sales/parcel/carrierNames";
import { type Envios99QuoteOption, normalizeEnvios99QuoteOptions } from "./quoteOptions";

interface CarrierUse {
  key: string;
  count: number;
  lastUsedAt: number;
}

/**
 * Returns the carrier with which the store has sent most parcels. Of several, it returns the one used last. Returns an
 * empty text when there is none.
 */
export function getMostUsedCarrierKey(orders: readonly unknown[], sales: readonly unknown[], storeId: string): string {
  const uses = new Map<string, CarrierUse>();
  for (const record of [...orders, ...sales]) {
    if (!isRecord(record) || (record.storeId && storeId && record.storeId !== storeId)) continue;
    const { envios99, quoteSnapshot } = toFields(record.shipping);
    const usedAt = record.date || record.createdAt || record.updatedAt;
    for (const quote of [envios99, quoteSnapshot, record.shippingEnvios99, record.shippingQuoteSnapshot]) {
      // Most sales have no shipping, so they are skipped first.
      if (!isRecord(quote)) continue;
      const key = getQuoteCarrierKey(quote);
      if (!key) continue;
      const { createdAt, updatedAt, quotedAt } = quote;
      const time = toTimestampMs(usedAt || createdAt || updatedAt || quotedAt) ?? 0;
      const { count, lastUsedAt } = uses.get(key) ?? { count: 0, lastUsedAt: 0 };
      uses.set(key, { key, count: count + 1, lastUsedAt: Math.max(lastUsedAt, time) });
    }
  }
  const [mostUsed] = [...uses.values()].sort((a, b) => b.count - a.count || b.lastUsedAt - a.lastUsedAt);
  return mostUsed?.key ?? "";
}

/**
 * Lists the offers of the preferred carrier first, and then the others. Cheaper offers come before more expensive ones.
 */
export function rankQuotesByPreferredCarrier(quotes: unknown, preferredCarrier: string): Envios99QuoteOption[] {
  const options = normalizeEnvios99QuoteOptions(quotes);
  const preferredKey = normalizeCarrierKey(preferredCarrier);
  const isPreferred = (option: Envios99QuoteOption) =>
    preferredKey !== "" && getQuoteCarrierKey(option) === preferredKey;
  return [
    ...options.filter(isPreferred).map((option) => ({ ...option, preferredCarrierRank: 1 })),
    ...options.filter((option) => !isPreferred(option)),
  ];
}

export function getPreferredQuoteId(quotes: unknown, preferredCarrier: string): string {
  return rankQuotesByPreferredCarrier(quotes, preferredCarrier)[0]?.id ?? "";
}
