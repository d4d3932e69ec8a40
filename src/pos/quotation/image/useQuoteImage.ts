import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import type { ImagePayload } from "../../../ui/images/imagePayload";
import type { CartReceiptSection } from "../../receipt/cartReceipt";
import { usePosShell } from "../../state/PosSaleProvider";

/**
 * The picture of the quotation that somebody looks at. It is drawn while they do, so that copying it takes no time, and
 * again when the quotation changes: nobody copies yesterday's price.
 */
export function useQuoteImage(sections: readonly CartReceiptSection[]) {
  const storeName = usePosShell(({ settings }) => settings.storeName);
  const logoSources = usePosShell(({ settings }) => settings.storeLogoSources);
  const image = useRef<Promise<ImagePayload>>(undefined);
  const [isPreparing, setIsPreparing] = useState(true);

  const getImage = (): Promise<ImagePayload> => {
    image.current ??= import("./buildQuoteImage").then(({ buildQuoteImage }) =>
      buildQuoteImage(sections, { storeName, logoSources }),
    );
    return image.current;
  };

  const prepare = useEffectEvent(async (isShown: () => boolean) => {
    setIsPreparing(true);
    const isDrawn = await getImage().then(
      () => true,
      () => false,
    );
    if (!isShown()) return;
    // Copying it then draws it again.
    if (!isDrawn) image.current = undefined;
    setIsPreparing(false);
  });
  const quotation = useMemo(
    () => JSON.stringify([storeName, logoSources, sections.map(describeQuotation)]),
    [storeName, logoSources, sections],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is drawn from what they describe
  useEffect(() => {
    let isShown = true;
    void prepare(() => isShown);
    return () => {
      isShown = false;
      image.current = undefined;
    };
  }, [quotation]);

  return { isPreparing, getImage };
}

/** The quotation's content, without the time at which it was last worked out. */
const describeQuotation = (section: CartReceiptSection) => ({ ...section, dateText: "" });
