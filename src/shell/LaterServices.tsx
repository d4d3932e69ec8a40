import { lazy, type ReactNode, Suspense } from "react";
import { useCatalogUpkeep } from "./catalog/catalogUpkeep";
import { NotificationServices } from "./notifications/NotificationServices";
import { useAutomaticBackup } from "./services/automaticBackup";
import { useAutomaticPreparation } from "./services/automaticPreparation";
import { useCustomerFormIntake } from "./services/customerFormIntake";
import { useDuplicateSaleRepair } from "./services/duplicateSales";
import { useGuideImageCleaning } from "./services/guideImages";
import { usePhotoCopies } from "./services/photoCopies";
import { useSignInReturns } from "./services/signInReturns";
import { useStoreRepairs } from "./services/storeRepairs";
import { useLocalSummaryUpkeep } from "./services/summaries";
import { useUnsentDebts } from "./services/unsentDebts";
import { useOpenStore } from "./state/openStore";
import { useChatSync } from "./sync/chatSync";

/** A shop does without its code. */
const RestaurantServices = lazy(() => import("./RestaurantServices").catch(() => ({ default: () => null })));

/**
 * Services that nobody waits for: notices, summaries, photos for a day without a network, unsent chat messages, an
 * up-to-date catalog, buyers' answers, and repairs of what older versions left.
 */
export default function LaterServices(): ReactNode {
  useStoreRepairs();
  useDuplicateSaleRepair();
  useLocalSummaryUpkeep();
  usePhotoCopies();
  useGuideImageCleaning();
  useAutomaticBackup();
  useAutomaticPreparation();
  useUnsentDebts();
  useChatSync();
  useCatalogUpkeep();
  useSignInReturns();
  useCustomerFormIntake();
  const { flags } = useOpenStore();
  return (
    <>
      <NotificationServices />
      {flags.restaurantMode && (
        <Suspense>
          <RestaurantServices />
        </Suspense>
      )}
    </>
  );
}
