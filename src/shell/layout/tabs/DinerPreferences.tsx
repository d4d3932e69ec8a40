import { lazy, Suspense, useDeferredValue, useMemo } from "react";
import type { StoreHistory } from "../../../customers/customerHistory/customerHistory";
import type { ListedCustomer } from "../../../customers/customerList";
import type { CustomerReader } from "../../../customers/screen/customerReader";
import { listFavoriteCandidates } from "../../../restaurant/diners/favoriteCandidates";
import { restaurantServices } from "../../actions/restaurantOperations";
import { showNotification } from "../../services/notices";

const PreferencesCard = lazy(() =>
  import("../../../restaurant/diners/RestaurantCustomerPreferencesCard").catch(() => ({
    default: () => <p className="text-warn">Las preferencias se consultan con conexión. Pregunta por alergias.</p>,
  })),
);

/** The last visits say what somebody likes. */
const MOST_VISITS = 40;

interface DinerPreferencesProps {
  customer: ListedCustomer;
  history: StoreHistory;
  reader: CustomerReader;
}

/** A diner's preferences, on their page between their details and what they ordered. */
export function DinerPreferences({ customer, history, reader }: DinerPreferencesProps) {
  // The diner's details show at once, and years of visits are searched afterwards.
  const settled = useDeferredValue<ListedCustomer | null>(customer, null);
  const favoriteCandidates = useMemo(
    () => (settled ? listFavoriteCandidates(reader.indexPurchases(history).find(settled, MOST_VISITS)) : []),
    [reader, history, settled],
  );
  return (
    <Suspense fallback={<p className="text-muted">Cargando módulo de restaurante…</p>}>
      <PreferencesCard
        customer={customer}
        favoriteCandidates={favoriteCandidates}
        account={restaurantServices.getPlace()}
        showNotification={showNotification}
      />
    </Suspense>
  );
}
