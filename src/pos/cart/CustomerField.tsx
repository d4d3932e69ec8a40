/*
 * Lays out the row in which the customer is picked or a new one is begun, with the menu of further
 * actions beside it and the date chip below. The button for a new customer only sets a flag in the
 * sale store; the form itself is not drawn here.
 */
import { UserPlus } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { MoreActionsMenu } from "../layout/MoreActionsMenu";
import { useMoreActions } from "../layout/useMoreActions";
import { usePosStores } from "../state/PosSaleProvider";
import { CustomerPicker } from "./CustomerPicker";
import { SaleDateChip } from "./notes/SaleDateChip";

/** Whom the sale is made to; "General" when nobody says. */
export function CustomerField() {
  const { sale } = usePosStores();
  // useMoreActions is a hook although it is called among the props, so the menu must not be made
  // conditional around it.
  return (
    <>
      <div className="flex gap-2">
        <CustomerPicker placeholder="General" />
        <QuorviSecondaryButton
          icon={UserPlus}
          aria-label="Nuevo cliente"
          onClick={() => sale.setState({ quickCustomerOpen: true })}
          className="shrink-0 px-3"
        >
          <span className="max-xl:hidden">Nuevo</span>
        </QuorviSecondaryButton>
        <MoreActionsMenu {...useMoreActions()} />
      </div>
      <SaleDateChip />
    </>
  );
}
