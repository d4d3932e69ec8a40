/*
 * Renders the closing buttons of an outcome: an optional next step, then the way to the order's
 * tracking and the button that closes.
 */
import type { ReactNode } from "react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../../ui/modal/ModalActions";
import { storefrontAccentButtonStyle } from "../../merchandising/accentButtonStyle";
import type { CheckoutViewProps } from "../checkoutState";

interface OutcomeActionsProps extends Pick<CheckoutViewProps, "page" | "onClose"> {
  /** The button for what the buyer still has to do. */
  nextStep?: ReactNode;
}

/**
 * With a next step, "Aceptar" becomes a secondary button, so that the open task stands out.
 * Callers may pass the `false` or `undefined` of a condition that isn't met, which counts as no
 * next step.
 */
export function OutcomeActions({ page, onClose, nextStep }: OutcomeActionsProps) {
  return (
    <ModalActions>
      {nextStep}
      <QuorviSecondaryButton onClick={page.onOpenTracking}>Consultar</QuorviSecondaryButton>
      {nextStep ? (
        <QuorviSecondaryButton onClick={onClose}>Aceptar</QuorviSecondaryButton>
      ) : (
        <QuorviPrimaryButton onClick={onClose} style={storefrontAccentButtonStyle}>
          Aceptar
        </QuorviPrimaryButton>
      )}
    </ModalActions>
  );
}
