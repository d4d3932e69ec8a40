import type { StoreRecord } from "../../core/rules/accountRecords";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { StoreNameForm } from "./StoreNameForm";

interface StoresSectionProps extends AdminWindowProps {
  store: StoreRecord;
}

/** The stores of the account, and their data. */
export function StoresSection({ store, restaurantMode, onClose }: StoresSectionProps) {
  return (
    <AdminWindow id="cleanup" title={restaurantMode ? "Sedes y datos" : "Tiendas y limpieza"} onClose={onClose}>
      <StoreNameForm store={store} />
    </AdminWindow>
  );
}
