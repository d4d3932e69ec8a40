import { BadgePercent, CalendarClock } from "lucide-react";
import { formatMoney } from "../../core/rules/money";
import type { MenuEntry } from "../../ui/menu/MenuEntries";
import { summarizeOrderNote, toggleOrderNote } from "../cart/notes/orderNote";
import { toggleDownPayment } from "../credit/downPayment";
import { mayApproveDiscounts } from "../sale/posDerived";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { usePosTotals } from "../state/usePosTotals";
import type { MoreActionsMenuProps } from "./MoreActionsMenu";

export function useMoreActions(): MoreActionsMenuProps {
  const stores = usePosStores();
  const isAdvanceOrder = usePosTotals((totals) => totals.isAdvanceOrder);
  const downPayment = usePosTotals((totals) => totals.downPayment);
  const balance = usePosTotals((totals) => (totals.isAdvanceOrder ? totals.balanceAfterDownPayment : 0));
  const note = usePosSale(summarizeOrderNote);
  const isShippingFree = usePosSale(({ cartFreeShippingEnabled }) => cartFreeShippingEnabled);
  const entries: MenuEntry[] = [
    {
      label: "Cambiar fecha de venta",
      icon: CalendarClock,
      open: () => stores.sale.setState({ dialog: "sale-date" }),
    },
    ...useCampaignsEntry(),
  ];
  const actions = [
    {
      label: isAdvanceOrder ? `Pedido con abono (${formatMoney(downPayment)})` : "Pedido con abono",
      description: isAdvanceOrder && (
        <span className="text-bad tabular-nums">Saldo restante {formatMoney(balance)}</span>
      ),
      isOn: isAdvanceOrder,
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

/** The entry for campaigns; none for people who may give no discounts of their own. */
function useCampaignsEntry(): MenuEntry[] {
  const { sale } = usePosStores();
  const isShown = usePosShell(({ settings }) => mayApproveDiscounts(settings));
  const count = usePosShell(
    ({ settings }) => settings.promotionCampaigns.filter(({ status }) => status !== "paused").length,
  );
  if (!isShown) return [];
  const open = () => sale.setState({ dialog: "campaigns" });
  return [{ label: "Campañas y descuentos", icon: BadgePercent, count, open }];
}
