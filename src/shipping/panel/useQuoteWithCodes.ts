import { useEffect, useEffectEvent, useState } from "react";
import type { ShippingPanelProps } from "./shippingPanelProps";

/**
 * Asks the carriers for prices once the places have their codes. The form adds these itself when the list of
 * municipalities has loaded. A request before that waits a moment, so that nobody is asked to complete a city that is
 * already there.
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
