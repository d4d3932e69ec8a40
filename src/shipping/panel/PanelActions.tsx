import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import type { ShippingPanelProps } from "./shippingPanelProps";

interface PanelActionsProps extends ShippingPanelProps {
  guideReference: string;
}

/** Narrow enough for two buttons side by side on a small phone. */
const NARROW = "max-sm:px-2";

/** Shows the panel's buttons. The next step stands out: first asking for prices, then saving the chosen one. */
export function PanelActions({ guideReference, ...props }: PanelActionsProps) {
  const { locked, busy = false, quoteSnapshot, cartQuoteMode = false } = props;
  const { onQuote, onSaveQuote, onPrepareGuide, onMarkGuideExternal } = props;
  const hasQuote = quoteSnapshot !== null;
  const [QuoteButton, SaveButton] = hasQuote
    ? [QuorviSecondaryButton, QuorviPrimaryButton]
    : [QuorviPrimaryButton, QuorviSecondaryButton];
  const label = (text: string) => (busy ? "Procesando" : text);

  const quote = (
    <QuoteButton className={NARROW} loading={busy} disabled={locked} onClick={onQuote}>
      {label(cartQuoteMode ? "Cotizar" : "Cotizar envio")}
    </QuoteButton>
  );
  const save = (
    <SaveButton className={NARROW} loading={busy} disabled={locked || !hasQuote} onClick={onSaveQuote}>
      {label(cartQuoteMode ? "Agregar" : "Guardar cotizacion")}
    </SaveButton>
  );
  if (cartQuoteMode) {
    return (
      <ModalActions className="mt-auto">
        {save}
        {quote}
      </ModalActions>
    );
  }
  return (
    <ModalActions className="mt-auto sm:grid-flow-col sm:grid-cols-none">
      {quote}
      {save}
      <QuorviSecondaryButton
        className={NARROW}
        loading={busy}
        disabled={locked || !hasQuote || guideReference !== "" || !onPrepareGuide}
        onClick={onPrepareGuide}
      >
        {label("Generar guia")}
      </QuorviSecondaryButton>
      {hasQuote && !guideReference && onMarkGuideExternal && (
        <QuorviSecondaryButton
          disabled={locked || busy}
          onClick={onMarkGuideExternal}
          // Its long text is ignored for the widths of the buttons. On phones it takes two lines.
          className={`${NARROW} text-small max-sm:w-0 max-sm:min-w-full`}
        >
          Guia generada fuera de Quorvi
        </QuorviSecondaryButton>
      )}
    </ModalActions>
  );
}
