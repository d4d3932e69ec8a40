import { create } from "zustand";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { emptyOperationsQueue, type OperationsQueue } from "../../restaurant/operations/operationsQueue";
import { noFigures, type RestaurantFigures } from "../../restaurant/reports/restaurantFigures";
import { useCollections } from "./collections";
import { useSession } from "./session";
import { getActiveStore, getActiveStoreId } from "./storeViews";
import { useTablesNews } from "./tablesNews";

/** The restaurant's orders as whoever works on this device sees them. */
export const useRestaurantOperations = create<OperationsQueue>(() => emptyOperationsQueue);

/** The restaurant's drawer, and the figures of its orders. */
export const useRestaurantFigures = create<RestaurantFigures>(() => noFigures);

let visit = readVisit();

/** Whose orders they are: another profile may see less, and another store has others. */
function readVisit(): string {
  const session = useSession.getState();
  const { authUser, selectedProfile } = session;
  const isRestaurant = isRestaurantModeEnabled(getActiveStore(session, useCollections.getState()));
  return [authUser?.uid, getActiveStoreId(session), selectedProfile?.id, isRestaurant].join(":");
}

/** A text that changes with the visit. Answers to questions from before are then dropped. */
export const getRestaurantVisit = () => visit;

function followVisit(): void {
  const next = readVisit();
  if (next === visit) return;
  visit = next;
  useRestaurantOperations.setState(emptyOperationsQueue);
  useRestaurantFigures.setState(noFigures);
  useTablesNews.setState({ haveTablesNews: false });
}

useSession.subscribe(followVisit);
useCollections.subscribe((collections, previous) => {
  if (collections.stores !== previous.stores) followVisit();
});
