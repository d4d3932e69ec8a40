import { PencilLine } from "lucide-react";
import { memo } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { usePosShell, usePosStores } from "../../state/PosSaleProvider";
import { mayAddManualItems } from "./addManualCartItem";

/**
 * The button beside the search, for people who may charge something that isn't among the products. Its row has to be a
 * CSS container.
 */
export const ManualItemButton = memo(function ManualItemButton() {
  const { sale } = usePosStores();
  const isAllowed = usePosShell(({ settings }) => mayAddManualItems(settings));
  if (!isAllowed) return null;
  return (
    <QuorviSecondaryButton
      aria-label="Registro manual"
      title="Registro manual"
      onClick={() => sale.setState({ isProductSearchOpen: false, dialog: "manual-item" })}
      className="shrink-0 px-3"
    >
      <PencilLine size={18} aria-hidden className="@xl:hidden" />
      <span className="@max-xl:hidden">Registro manual</span>
    </QuorviSecondaryButton>
  );
});
