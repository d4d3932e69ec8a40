import { useMemo } from "react";
import { type CustomOrderStatus, getStoreCustomOrderStatuses } from "../../sales/customOrders/customOrderStatuses";
import { useOpenStore } from "./openStore";

/** The open store's steps in the making: the same list for as long as nobody changes them. */
export function useCustomOrderStatuses(): readonly CustomOrderStatus[] {
  const { store } = useOpenStore();
  const { id, customOrderSettings, customOrderStatuses } = store ?? { id: "" };
  return useMemo(
    () => getStoreCustomOrderStatuses({ id, customOrderSettings, customOrderStatuses }),
    [id, customOrderSettings, customOrderStatuses],
  );
}
