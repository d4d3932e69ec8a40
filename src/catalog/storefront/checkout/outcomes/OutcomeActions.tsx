import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../../ui/modal/ModalActions";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { CheckoutViewProps } from "../checkoutState";

export function OutcomeActions({ page, onClose }: Pick<CheckoutViewProps, "page" | "onClose">) {
  return (
    <ModalActions>
      <QuorviSecondaryButton onClick={page.onOpenTracking}>Consultar</QuorviSecondaryButton>
      <QuorviPrimaryButton onClick={onClose} style={storefrontAccentButtonStyle}>
        Aceptar
      </QuorviPrimaryButton>
    </ModalActions>
  );
}
