import { CircleDollarSign, type LucideIcon, Tag, Trash2, X } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { describeAmount, formatWeightQuantity, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemOriginalPrice } from "../../sales/records/cartLinePrice";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { useIsForTable } from "../state/useIsForTable";
import { KitchenDetailsForm } from "../tableService/KitchenDetailsForm";
import { getCartLineKey } from "./cartLines";
import { applyLineCampaign, applyLinePrice, findLinePriceProblem, listLineCampaigns } from "./discounts/linePrice";
import { useCartActions } from "./useCartActions";

interface CartLineActionsDialogProps {
  line: CartLine;
  onClose: () => void;
}

/** What can be done with a line of the cart besides counting it. At a table, dishes have the menu's price. */
export function CartLineActionsDialog({ line, onClose }: CartLineActionsDialogProps) {
  const [isPricing, setIsPricing] = useState(false);
  const isForTable = useIsForTable();
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={line.name || "Producto"}
      maxWidth="sm:max-w-md"
      backLayerId="pos:cart-item-actions"
      backLayerPriority={900}
    >
      {isForTable ? (
        <KitchenDetailsForm line={line} onDone={onClose} />
      ) : isPricing ? (
        <LinePriceForm line={line} onDone={onClose} />
      ) : (
        <LineActions line={line} onChangePrice={() => setIsPricing(true)} onDone={onClose} />
      )}
    </QuorviModal>
  );
}

interface LineActionsProps {
  line: CartLine;
  onChangePrice: () => void;
  onDone: () => void;
}

function LineActions({ line, onChangePrice, onDone }: LineActionsProps) {
  const stores = usePosStores();
  const { changeQuantity } = useCartActions();
  const lineKey = getCartLineKey(line);
  const apply = (campaignId?: string) => {
    applyLineCampaign(stores, lineKey, campaignId);
    onDone();
  };
  const remove = () => {
    changeQuantity(lineKey, -line.quantity);
    onDone();
  };
  return (
    <div className="flex flex-col gap-2">
      <LineCampaigns line={line} onSelect={apply} />
      {line.promotionCampaignId && (
        <ActionButton icon={X} onClick={() => apply()}>
          Quitar campaña
        </ActionButton>
      )}
      <ActionButton icon={CircleDollarSign} onClick={onChangePrice}>
        Cambiar precio de venta
      </ActionButton>
      <ActionButton icon={Trash2} onClick={remove} className="text-bad">
        Eliminar producto
      </ActionButton>
    </div>
  );
}

/** Applies a campaign. If there is only one, a tap is enough. Several unfold, each with the line's new price. */
function LineCampaigns({ line, onSelect }: { line: CartLine; onSelect: (campaignId: string) => void }) {
  const settings = usePosShell((shell) => shell.settings);
  const paymentMethod = usePosSale((state) => state.paymentMethod);
  const [isUnfolded, setIsUnfolded] = useState(false);
  const options = listLineCampaigns(line, paymentMethod, settings);
  const [only, ...others] = options;
  if (!only) return null;
  return (
    <>
      <ActionButton
        icon={Tag}
        aria-expanded={others.length ? isUnfolded : undefined}
        onClick={() => (others.length ? setIsUnfolded(!isUnfolded) : onSelect(only.campaign.id))}
      >
        {line.promotionCampaignId ? "Cambiar campaña" : "Aplicar campaña"}
      </ActionButton>
      {isUnfolded && (
        <ul className="flex flex-col gap-2 pl-6">
          {options.map(({ campaign, price }) => (
            <li key={campaign.id}>
              <ActionButton onClick={() => onSelect(campaign.id)}>
                <span className="min-w-0 flex-1">{campaign.name}</span>
                <span className="font-semibold tabular-nums">{formatMoney(price * countUnits(line))}</span>
              </ActionButton>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

interface ActionButtonProps {
  icon?: LucideIcon;
  onClick: () => void;
  className?: string;
  children: ReactNode;
}

function ActionButton({ icon: Icon, className = "", children, ...button }: ActionButtonProps) {
  return (
    <button
      type="button"
      {...button}
      className={`flex min-h-11 w-full items-center gap-3 rounded-control border border-line px-3 py-2 text-left hover:border-ink ${className}`}
    >
      {Icon && <Icon size={18} strokeWidth={1.8} aria-hidden className="shrink-0" />}
      {children}
    </button>
  );
}

/** People agree on what they pay for all of it, not on a unit's price. */
function LinePriceForm({ line, onDone }: { line: CartLine; onDone: () => void }) {
  const stores = usePosStores();
  const [typed, setTyped] = useState("");
  const units = countUnits(line);
  const unitPrice = Number(typed) / units;
  const problem = typed && findLinePriceProblem(line, unitPrice, stores.sale.getState(), stores.shell.getState());
  const submit = (event: FormEvent) => {
    event.preventDefault();
    applyLinePrice(stores, getCartLineKey(line), unitPrice);
    onDone();
  };
  return (
    <form onSubmit={submit} className="flex flex-col gap-4">
      <p>
        Precio original de esta línea: {formatMoney(getCartItemOriginalPrice(line) * units)} (
        {isWeightPricedProduct(line)
          ? formatWeightQuantity(line.weightQuantity, line.weightPricingUnit)
          : describeAmount(units, line.orderedUnit)}
        ).
      </p>
      <QuorviNumberField
        label="Nuevo total de esta línea"
        autoFocus
        allowDecimal
        isMoney
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <p className="text-muted text-small">El descuento reduce la ganancia de este producto y conserva su capital.</p>
      {problem && (
        <p role="alert" className="text-bad">
          {problem}
        </p>
      )}
      <QuorviPrimaryButton type="submit" disabled={!typed || problem !== ""}>
        Aplicar precio
      </QuorviPrimaryButton>
    </form>
  );
}

/** A line without any is one all the same. */
const countUnits = ({ quantity }: CartLine) => (quantity > 0 ? quantity : 1);
