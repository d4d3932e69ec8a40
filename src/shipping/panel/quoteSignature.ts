import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type Envios99QuoteResult, normalizeEnvios99QuoteOptions } from "../quotes/quoteOptions";

/** Returns the same text for answers that show the same offers, and an empty one for an answer without offers. */
export function getQuoteSignature(result: Envios99QuoteResult | null): string {
  const options = normalizeEnvios99QuoteOptions(result?.quotes);
  if (!options.length) return "";
  const { valorDeclarado, peso, largo, ancho, alto } = toFields(result?.request);
  const described = options.map(({ id, providerQuoteId, carrierName, serviceName, estimatedPrice }) =>
    join(":", [id, providerQuoteId, carrierName, serviceName, estimatedPrice]),
  );
  return join("::", [options.length, described.join("|"), valorDeclarado, peso, largo, ancho, alto]);
}

function join(mark: string, parts: readonly unknown[]): string {
  return parts
    .map((part) => firstText(part))
    .filter(Boolean)
    .join(mark);
}
