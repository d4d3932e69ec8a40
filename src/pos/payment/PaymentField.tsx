import { ChevronDown, Landmark } from "lucide-react";
import { useRef } from "react";
import { OptionsMenu } from "../../ui/menu/OptionsMenu";
import { useDropdown } from "../../ui/menu/useDropdown";
import { placePaymentMenu } from "../layout/cartMenuPlacement";
import { keepsPaymentMethod } from "../sale/editedTransaction";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { getPaymentLabel, isPaidOnReceipt, listPaymentMethods } from "./paymentMethods";
import { selectPosPaymentMethod } from "./selectPosPaymentMethod";
import { useTransferAccount } from "./useTransferAccount";

/** Chooses the payment method, and for a transfer its account. */
export function PaymentField() {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const current = usePosSale(({ paymentMethod }) => paymentMethod);
  const isDisabled = usePosSale(keepsPaymentMethod);
  const { box, isOpen, toggle, close } = useDropdown({ id: "pos:payment-menu", label: "Método de pago" });
  const button = useRef<HTMLButtonElement>(null);

  const isTransfer = current === "Transferencia";
  const chooseAccount = () => {
    close();
    stores.sale.setState({ dialog: "transfer-account" });
  };
  const select = (method: string) => {
    // Now, so that a dialog that asks more gives it back there.
    button.current?.focus();
    close();
    selectPosPaymentMethod(stores, method);
  };
  return (
    <div ref={box} className="min-w-0 grow basis-[7rem]">
      <div className="@container flex rounded-control border border-line bg-surface">
        <button
          ref={button}
          type="button"
          aria-haspopup="menu"
          aria-expanded={isOpen}
          data-quorvi-menu-button="true"
          disabled={isDisabled}
          onClick={toggle}
          className={`flex min-h-11 min-w-0 flex-1 items-center gap-2 rounded-control px-3 text-left enabled:hover:bg-surface-2 disabled:cursor-not-allowed disabled:text-muted ${isTransfer ? "@max-[11.5rem]:px-2" : ""}`}
        >
          {!isPaidOnReceipt(current, settings) && (
            <span className={`text-muted ${isTransfer ? "@max-[16rem]:sr-only" : "@max-[11.5rem]:sr-only"}`}>Pago</span>
          )}
          <span className="min-w-0 flex-1">
            <span className="block truncate font-medium">{getPaymentLabel(current, settings)}</span>
            {isTransfer && <AccountName />}
          </span>
          <ChevronDown size={16} aria-hidden className={`shrink-0 ${isTransfer ? "@max-[11.5rem]:hidden" : ""}`} />
        </button>
        {isTransfer && (
          <button
            type="button"
            title="Configurar cuenta de transferencia"
            aria-label="Configurar cuenta de transferencia"
            disabled={isDisabled}
            onClick={chooseAccount}
            className="grid size-11 shrink-0 place-items-center rounded-control border-line border-l enabled:hover:bg-surface-2 disabled:text-muted"
          >
            <Landmark size={18} strokeWidth={1.8} aria-hidden />
          </button>
        )}
      </div>
      {isOpen && (
        <OptionsMenu
          label="Método de pago"
          options={listPaymentMethods(settings)}
          current={current}
          onSelect={select}
          place={placePaymentMenu}
        />
      )}
    </div>
  );
}

function AccountName() {
  return <span className="block truncate text-caption text-muted">{useTransferAccount().name}</span>;
}
