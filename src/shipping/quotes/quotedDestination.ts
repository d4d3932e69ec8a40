import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";

/** Where a customer lives, to be compared; empty where that isn't known. */
export function getDestination(customer: unknown): string {
  const { address, city, department } = toFields(customer);
  const parts = [address, city, department].map((part) => toLowerText(part).trim());
  return parts.some(Boolean) ? parts.join("|") : "";
}

/**
 * A carrier names its price for one place. Somebody else in the sale, or a corrected address, and the parcel would go to
 * the wrong one. What was typed by hand follows no customer.
 */
export function isQuotedForOtherPlace(quote: object | null, customer: Fields | null): boolean {
  const { quotedDestination } = toFields(quote);
  return Boolean(quotedDestination) && customer !== null && getDestination(customer) !== quotedDestination;
}

/**
 * For whoever gets the parcel now, at their address. The price holds for one city: for another, somebody has to quote the way
 * there before a guide is made.
 */
export function readdressQuote<Quote extends object | null>(quote: Quote, customer: Fields | null): Quote {
  if (!quote || !isQuotedForOtherPlace(quote, customer)) return quote;
  const { quoteRequest, quotedDestination } = toFields(quote);
  const { destino, ...request } = toFields(quoteRequest);
  const city = getDestination({ ...customer, address: "" });
  const isSameCity = city !== "" && toText(quotedDestination).endsWith(city);
  return {
    ...quote,
    quoteRequest: { ...request, destino: isSameCity ? destino : null, destinoAddress: "" },
    quotedDestination: getDestination(customer),
  };
}
