/*
 * Puts an introduction in front of the stock count until it has been marked as seen. Continuing
 * calls `markSeen`, after which the count takes its place, while closing the introduction leaves
 * without marking it.
 */
import { Suspense } from "react";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { getVerificationOnboardingKey } from "../counts/countStorage";
import type { StockCountProps } from "../counts/StockCount";
import { CountIntroDialog } from "./IntroDialogs";
import type { InventoryTexts } from "./inventoryTexts";
import { useSeenIntro } from "./useSeenIntro";

const StockCount = lazyWindow(() => import("../counts/StockCount"));

/** Shows the physical count, and an explanation before the first one. */
export function StockCountDialogs({ texts, ...count }: StockCountProps & { texts: InventoryTexts }) {
  // The key is made with the store's id, so having seen the introduction is remembered by store.
  const [isSeen, markSeen] = useSeenIntro(getVerificationOnboardingKey(count.storeId));
  if (!isSeen) return <CountIntroDialog texts={texts} onClose={count.onClose} onContinue={markSeen} />;
  // Stands in while the count's code loads, with the same `onClose`, so people can leave before it
  // arrives.
  const loading = (
    <QuorviModal isOpen fullscreen hideHeader backLayerLabel={texts.countStock} onClose={count.onClose}>
      <ScreenLoading label="Cargando verificación de inventario..." />
    </QuorviModal>
  );
  return (
    <Suspense fallback={loading}>
      <StockCount {...count} />
    </Suspense>
  );
}
