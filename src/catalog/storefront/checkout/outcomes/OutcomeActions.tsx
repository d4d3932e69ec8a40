import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../../ui/modal/ModalActions";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { CheckoutViewProps } from "../checkoutState";

interface OutcomeActionsProps extends Pick<CheckoutViewProps, "page" | "onClose"> {
  /** There is something for the buyer to do yet, and its button stands above. */
  hasMainAction?: boolean;
}

export function OutcomeActions({ page, onClose, hasMainAction = false }: OutcomeActionsProps) {
  return (
    <ModalActions>
      <QuorviSecondaryButton onClick={page.onOpenTracking}>Consultar</QuorviSecondaryButton>
      {hasMainAction ? (
        <QuorviSecondaryButton onClick={onClose}>Aceptar</QuorviSecondaryButton>
      ) : (
        <QuorviPrimaryButton onClick={onClose} style={storefrontAccentButtonStyle}>
          Aceptar
        </QuorviPrimaryButton>
      )}
    </ModalActions>
  );
}
