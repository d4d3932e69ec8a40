import { CircleCheck, X } from "lucide-react";
import { type KeyboardEvent, useId, useState } from "react";
import type { AppliedPromotionSnapshot } from "../../../pos/promotions/appliedPromotion";
import { getPromotionCodeMessage } from "../../../pos/promotions/catalogPromotions";
import { normalizePromotionCode } from "../../../pos/promotions/promotionCampaigns";
import type { PromotionEvaluation } from "../../../pos/promotions/promotionEvaluation";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviTextField } from "../../../ui/controls/QuorviFields";

interface PromotionCodeInputProps {
  /** The code that was applied. Empty if there is none. */
  appliedCode: string;
  /** The effect of that code on the cart. */
  evaluation: PromotionEvaluation | null;
  /** The campaign with the largest discount for the cart, with or without a code. */
  appliedPromotion: AppliedPromotionSnapshot | null;
  /** True when the catalog announces a discount whose code hasn't been entered yet. */
  requiresCodeNotice: boolean;
  /** Applies a code. An empty one removes the present code. */
  onApply: (code: string) => void;
}

const LONGEST_CODE = 24;

/** The field for a code that the store has given out, with a text that says what the code does. */
export function PromotionCodeInput(props: PromotionCodeInputProps) {
  const { appliedCode, evaluation, appliedPromotion, requiresCodeNotice, onApply } = props;
  const [code, setCode] = useState(appliedCode);
  const messageId = useId();
  const isValid = appliedCode !== "" && evaluation?.status === "applied" && evaluation.campaign?.code === appliedCode;
  const isInEffect = isValid && appliedPromotion?.code === appliedCode;
  const applyOnEnter = (event: KeyboardEvent) => {
    if (event.key !== "Enter") return;
    event.preventDefault();
    if (code) onApply(code);
  };
  return (
    <section className="flex flex-col gap-2">
      {requiresCodeNotice && !isInEffect && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-small text-warn">
          Este descuento requiere un código de oferta para aplicarse en el carrito.
        </p>
      )}
      <div className="flex items-end gap-2">
        <QuorviTextField
          id="public-promotion-code"
          label="Código de descuento"
          placeholder="Escribe tu código"
          autoCapitalize="characters"
          autoComplete="off"
          maxLength={LONGEST_CODE}
          aria-describedby={messageId}
          className="flex-1"
          value={code}
          onChange={({ target }) => setCode(normalizePromotionCode(target.value))}
          onKeyDown={applyOnEnter}
        />
        {appliedCode && code === appliedCode ? (
          <QuorviSecondaryButton
            icon={X}
            aria-label="Quitar código"
            onClick={() => {
              setCode("");
              onApply("");
            }}
          />
        ) : (
          <QuorviSecondaryButton disabled={!code} onClick={() => onApply(code)}>
            Aplicar
          </QuorviSecondaryButton>
        )}
      </div>
      {appliedCode && evaluation && (
        <p id={messageId} role="status" className={`flex items-center gap-1.5 text-small ${chooseTone()}`}>
          {isInEffect && <CircleCheck size={16} aria-hidden className="shrink-0" />}
          {isValid && !isInEffect
            ? "Código válido. Ya tienes un descuento automático mayor."
            : getPromotionCodeMessage(evaluation)}
        </p>
      )}
    </section>
  );

  function chooseTone(): string {
    if (isInEffect) return "text-good";
    return isValid ? "text-warn" : "text-bad";
  }
}
