import { CalendarClock } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import { summarizeOrderNote, toggleOrderNote } from "../cart/notes/orderNote";
import { toggleDownPayment } from "../credit/downPayment";
import { usePosSale, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import type { MoreActionsMenuProps } from "./MoreActionsMenu";

export function useMoreActions(): MoreActionsMenuProps {
  const stores = usePosStores();
  const { downPayment, balanceAfterDownPayment } = usePosTotals();
  const note = usePosSale(summarizeOrderNote);
  const isShippingFree = usePosSale(({ cartFreeShippingEnabled }) => cartFreeShippingEnabled);
  const entries = [
    {
      label: "Cambiar fecha de venta",
      icon: CalendarClock,
      open: () => stores.sale.setState({ dialog: "sale-date" }),
    },
  ];
  const actions = [
    {
      label: downPayment > 0 ? `Pedido con abono (${formatMoney(downPayment)})` : "Pedido con abono",
      description: downPayment > 0 && (
        <span className="text-bad tabular-nums">Saldo restante {formatMoney(balanceAfterDownPayment)}</span>
      ),
      isOn: downPayment > 0,
      asksFirst: true,
      toggle: () => toggleDownPayment(stores),
    },
    {
      label: note ? "Añadir nota (activa)" : "Añadir nota",
      description: note && <span className="line-clamp-2">({note})</span>,
      isOn: note !== "",
      asksFirst: true,
      toggle: () => toggleOrderNote(stores),
    },
    {
      label: "Pedido con envío gratis",
      isOn: isShippingFree,
      asksFirst: false,
      toggle: () => stores.sale.setState({ cartFreeShippingEnabled: !isShippingFree }),
    },
  ];
  return { entries, actions };
}
