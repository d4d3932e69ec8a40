import { Pencil, UserPlus } from "lucide-react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { MoreActionsMenu } from "../../layout/MoreActionsMenu";
import { useMoreActions } from "../../layout/useMoreActions";
import { usePosStores } from "../../state/PosSaleProvider";
import { SaleDateChip } from "../notes/SaleDateChip";
import { CustomerPicker } from "./CustomerPicker";
import { useIsCustomerNamed } from "./useIsCustomerNamed";

/** The customer of the sale; "General" if nobody is named. */
export function CustomerField() {
  const { sale } = usePosStores();
  const isNamed = useIsCustomerNamed();
  return (
    <>
      <div className="flex gap-2">
        <CustomerPicker placeholder="General" />
        {isNamed && (
          <QuorviSecondaryButton
            icon={Pencil}
            title="Editar"
            aria-label="Editar cliente"
            onClick={() => sale.setState({ dialog: "client-edit" })}
            className="w-11 shrink-0 px-0"
          />
        )}
        <QuorviSecondaryButton
          icon={UserPlus}
          aria-label="Nuevo cliente"
          data-quorvi-menu-button="true"
          onClick={() => sale.setState({ quickCustomerOpen: true })}
          className={`shrink-0 ${isNamed ? "w-11 px-0" : "max-xl:w-11 max-xl:px-0"}`}
        >
          {/* A customer's name needs the room more. */}
          {!isNamed && <span className="max-xl:hidden">Nuevo</span>}
        </QuorviSecondaryButton>
        <SaleActions />
      </div>
      <SaleDateChip />
    </>
  );
}

/** The sale's actions. Their labels follow its price, so they are a part of their own, apart from the customer. */
function SaleActions() {
  return <MoreActionsMenu {...useMoreActions()} />;
}
