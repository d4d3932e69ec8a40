import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { formatDateAndTime } from "../../core/rules/dateTexts";
import { formatMoney } from "../../core/rules/money";
import type { StoreRow } from "../../core/rules/storeRow";
import { CheckedForm } from "../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviNumberField } from "../../ui/controls/QuorviNumberField";
import { useClickGuard } from "../../ui/controls/useClickGuard";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { getClosingMs, getSuggestedBase } from "./cashTurns";
import { OPENING_LABEL, openCashRegister } from "./openCashRegister";
import { planTurnOpening, type TurnOpening } from "./turnOpening";

const shopTexts = {
  explanation: "Ingresa la base en efectivo con la que iniciarás tu turno de ventas.",
  open: "Iniciar Turno",
};
const restaurantTexts: typeof shopTexts = {
  explanation: "Ingresa la base en efectivo con la que iniciarás este turno de caja.",
  open: "Abrir caja",
};

/** A turn begins once, on whichever device, and only the cloud knows that. */
const NEEDS_NETWORK =
  "Sin internet no se puede abrir la caja. Ábrela antes de salir o con datos móviles; después puedes vender sin internet.";

/** Stands before the sale until the profile has said what its drawer holds. */
export function CashOpeningScreen() {
  const stores = usePosStores();
  const shell = usePosShell((state) => state);
  // The open window and the counted cash belong to the shift that ended, here or on another device.
  useEffect(() => stores.sale.setState({ dialog: null, countedCash: "" }), [stores]);
  const { lastClose, moved, suggestedBase } = planTurnOpening(shell, "");
  // It may have moved in this drawer or elsewhere, so somebody has to look.
  const { base, field, type } = useBaseField(moved ? 0 : suggestedBase);
  const opening = planTurnOpening(shell, base);
  const ignoreLateEnter = useLateEnter();
  const { pending, handleClick: open } = useClickGuard(() => openCashRegister(stores, base));
  const { isOnline, restaurantMode } = shell.settings;
  const texts = restaurantMode ? restaurantTexts : shopTexts;
  const label = opening.approval ? "Iniciar turno autorizado" : texts.open;
  return (
    <CheckedForm
      tellsFaults
      // This screen may be open from one day to the next, and a new version of the application needn't wait for it.
      data-quorvi-update-block={undefined}
      aria-label="Apertura de caja"
      onSubmit={() => open(undefined)}
      onKeyDown={ignoreLateEnter}
      className="mx-auto flex w-full max-w-md flex-col gap-4 p-4 md:py-8"
    >
      <div>
        <h2 className="font-semibold text-title">Apertura de caja</h2>
        {isOnline ? (
          <p className="mt-1 text-muted">{texts.explanation}</p>
        ) : (
          <p role="status" className="mt-3 rounded-control bg-warn-ground px-3 py-2 text-warn">
            {NEEDS_NETWORK}
          </p>
        )}
      </div>
      {lastClose && <LastClose turn={lastClose} moved={moved} />}
      <div className="flex flex-col gap-1.5">
        <QuorviNumberField
          ref={field}
          isMoney
          required
          autoFocus
          label="Base en efectivo"
          placeholder="Ej: 50000"
          value={base}
          onChange={({ target }) => type(target.value)}
        />
        <BaseAnswer {...opening} />
      </div>
      <QuorviPrimaryButton type="submit" loading={pending} disabled={!isOnline}>
        {pending && !opening.needsApproval ? OPENING_LABEL : label}
      </QuorviPrimaryButton>
    </CheckedForm>
  );
}

/** The last digit of a PIN opens this screen by itself. The Enter that many press after it isn't an answer to the question here. */
function useLateEnter() {
  const [shownAt] = useState(() => performance.now());
  return (event: KeyboardEvent) => {
    if (event.key === "Enter" && performance.now() - shownAt < 1_000) event.preventDefault();
  };
}

/** An emptied field gets the suggestion back. It is selected, so that the next digit takes its place. */
function useBaseField(suggestedBase: number) {
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState({ text: "" });
  useLayoutEffect(() => {
    if (!typed.text && document.activeElement === field.current) field.current?.select();
  }, [typed]);
  const base = typed.text || (suggestedBase > 0 ? String(suggestedBase) : "");
  return { base, field, type: (text: string) => setTyped({ text }) };
}

function LastClose({ turn, moved }: { turn: StoreRow; moved: number }) {
  const closedAtMs = getClosingMs(turn);
  return (
    <div className="rounded-card bg-surface-2 px-4 py-3">
      <p className="text-muted text-small">Base sugerida por cierre anterior</p>
      <p className="font-bold text-title tabular-nums">{formatMoney(getSuggestedBase(turn))}</p>
      {closedAtMs > 0 && <p className="text-caption text-muted">Cierre: {formatDateAndTime(new Date(closedAtMs))}</p>}
      {moved !== 0 && (
        <p className="text-caption text-muted">
          Después {moved < 0 ? "salieron" : "entraron"} {formatMoney(Math.abs(moved))}. Cuenta lo que hay.
        </p>
      )}
    </div>
  );
}

function BaseAnswer({ approval, needsApproval, isApprovalPending }: TurnOpening) {
  if (approval) return <p className="text-good text-small">Base autorizada. Puedes iniciar el turno.</p>;
  if (!needsApproval || !isApprovalPending) return null;
  return <p className="text-small text-warn">Esta base esta esperando autorización del administrador.</p>;
}
