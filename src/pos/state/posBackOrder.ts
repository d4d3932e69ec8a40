import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { closedCustomerForm } from "../sale/posSaleState";
import { usePosSale, usePosStores } from "./PosSaleProvider";

/** Dialogs close themselves when somebody goes back. After them comes what opens inside the screen. */
export function usePosBackOrder(): void {
  const { sale } = usePosStores();
  const isOpen = usePosSale(({ quickCustomerOpen }) => quickCustomerOpen);
  const close = () => sale.setState(closedCustomerForm);
  useBackLayer({ id: "pos:quick-customer", label: "Nuevo cliente", isOpen, close });
}
