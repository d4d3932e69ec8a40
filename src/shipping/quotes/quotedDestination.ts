import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toLowerText, toText } from "../../core/rules/text";

/** Returns a customer's address in a form that can be compared, or an empty text when it isn't known. */
export function getDestination(customer: unknown): string {
  const { address, city, department } = toFields(customer);
  const parts = [address, city, department].map((part) => toLowerText(part).trim());
  return parts.some(Boolean) ? parts.join("|") : "";
}

/**
 * Returns true when the quote was made for another address than the customer's, because the sale has another customer
 * or the address was corrected. The parcel would go to the wrong place. A destination that was typed by hand doesn't
 * depend on the customer.
 */
export function isQuotedForOtherPlace(quote: object | null, customer: Fields | null): boolean {
  const { quotedDestination } = toFields(quote);
  return Boolean(quotedDestination) && customer !== null && getDestination(customer) !== quotedDestination;
}

/**
 * Changes the quote to the current recipient and their address. The price only applies to one city: for another one the
 * quote loses its destination, so that somebody has to ask for a new price before a guide is made.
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

/**
 * The quote for a recipient whose address was corrected. Null where the carriers have to be asked again: for another city, and
 * where it isn't known for which one they were asked.
 */
export function keepQuoteInCity<Quote extends object>(quote: Quote, customer: Fields | null): Quote | null {
  const readdressed = readdressQuote(quote, customer);
  const isKnown = toFields(quote).quotedDestination && toFields(toFields(readdressed).quoteRequest).destino;
  return isKnown ? readdressed : null;
}
