import { useEffect, useEffectEvent, useState } from "react";
import type { ShippingPanelProps } from "./shippingPanelProps";

/**
 * Carriers know places by their codes, which the form adds by itself once the list of municipalities is there. Who asks for
 * prices before that waits a moment, and isn't told to complete a city that they see there.
 */
export function useQuoteWithCodes({ form, onQuote }: ShippingPanelProps, isListLoading: boolean) {
  const [isWanted, setIsWanted] = useState(false);
  const isWaiting = isWanted && isListLoading;
  const quote = useEffectEvent(onQuote);
  useEffect(() => {
    if (!isWanted || isListLoading) return;
    setIsWanted(false);
    quote();
  }, [isWanted, isListLoading]);
  const hasCodes = Boolean(form.origenCodigo && form.destinoCodigo);
  return { isWaiting, askForQuote: hasCodes ? onQuote : () => setIsWanted(true) };
}
