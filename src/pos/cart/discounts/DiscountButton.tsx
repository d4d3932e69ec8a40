/*
 * Shows the tool button that opens the discount menu, and decides whether it appears at all.
 * Settings, cart and totals come from the sale's provider, while the dropdown hook holds whether
 * the menu is open. The menu gets a single callback for leaving, which moves the focus first and
 * closes afterwards.
 */
import { BadgePercent } from "lucide-react";
import { useDropdown } from "../../../ui/menu/useDropdown";
import { getPosService } from "../../sale/posDerived";
import { usePosSale, usePosShell } from "../../state/PosSaleProvider";
import { usePosTotals } from "../../state/usePosTotals";
import { ToolButton } from "../ToolButton";
import { DiscountMenu } from "./DiscountMenu";

/** Lowers or raises the price of the whole cart. It is green while that is so. */
export function DiscountButton() {
  const settings = usePosShell((shell) => shell.settings);
  const { restaurantMode, restaurantDiscountsEnabled } = settings;
  const isAtCounter = usePosSale(({ serviceMode }) => getPosService(settings, serviceMode).counterSaleAllowed);
  const isEmpty = usePosSale(({ cart }) => !cart.length);
  const isInForce = usePosTotals(
    ({ discountAmount, extraProfitAmount }) => discountAmount > 0 || extraProfitAmount > 0,
  );
  const { box, isOpen, toggle, close } = useDropdown({ id: "pos:discount-menu", label: "Descuento" });
  // Stands after the hooks, because React needs them to run in the same order on every render. A
  // restaurant sees the button just at the counter, and there if its discounts are enabled.
  if (restaurantMode && !(isAtCounter && restaurantDiscountsEnabled)) return null;
  const title = restaurantMode ? "Descuento autorizado" : "Descuento";
  // The first button in the box is the tool button, as the menu is rendered after it.
  const leaveMenu = () => {
    // Now, so that a dialog that opens next gives it back there.
    box.current?.querySelector("button")?.focus();
    close();
  };
  return (
    <div ref={box}>
      <ToolButton
        icon={BadgePercent}
        title={title}
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        disabled={isEmpty}
        onClick={toggle}
        className={isInForce ? "bg-good-ground text-good" : ""}
      >
        <span className="max-xl:sr-only">{title}</span>
      </ToolButton>
      {isOpen && <DiscountMenu onClose={leaveMenu} />}
    </div>
  );
}
