import { ArrowLeftRight, RefreshCw } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import type { StatusTone } from "../../ui/controls/statusTones";
import { FoldedSection } from "../../ui/FoldedSection";
import { Tiles } from "../../ui/Tiles";
import type { RestaurantShift } from "./cashShift";
import { CashMovementDialog, CloseShiftDialog, OpenShiftDialog } from "./ShiftDialogs";
import type { ShiftActions } from "./shiftActions";

interface RestaurantShiftPanelProps extends ShiftActions {
  /** Undefined until the shift was read; `null` if there has never been one. */
  shift: RestaurantShift | null | undefined;
  openOrderCount: number;
  loading: boolean;
}

type Mode = "open" | "movement" | "close";

/** The restaurant's drawer: what it began with, what should be in it now, and what was counted. */
export function RestaurantShiftPanel(props: RestaurantShiftPanelProps) {
  const { shift, openOrderCount, loading, onRefresh, onOpen, onClose, onRecordCashMovement } = props;
  const [mode, setMode] = useState<Mode>();
  const isOpen = shift?.status === "open";
  // Somebody has opened or closed the shift, here or at another till, so the open window has nothing left to ask.
  if (mode && (mode === "open") === isOpen) setMode(undefined);
  const ask = (next: Mode) => {
    setMode(next);
    // Other tills have taken money since this one looked, or opened the shift.
    void onRefresh({ notify: false });
  };
  const state = describeState(shift);
  const dialog = { isBusy: loading, onLeave: () => setMode(undefined) };
  return (
    <FoldedSection
      title="Jornada y cierre de caja"
      text="Turnos independientes, movimientos y diferencia verificable"
      status={state && <QuorviStatusBadge tone={state.tone} label={state.label} />}
      marks={{ "data-quorvi-restaurant-shift": "true" }}
    >
      <div className="flex flex-wrap gap-2 max-sm:*:grow">
        <QuorviSecondaryButton icon={RefreshCw} loading={loading} onClick={() => void onRefresh()}>
          {loading ? "Consultando…" : "Actualizar jornada"}
        </QuorviSecondaryButton>
        {isOpen && (
          <QuorviSecondaryButton icon={ArrowLeftRight} disabled={loading} onClick={() => setMode("movement")}>
            Movimiento
          </QuorviSecondaryButton>
        )}
        {isOpen ? (
          <QuorviPrimaryButton onClick={() => ask("close")}>Cerrar jornada</QuorviPrimaryButton>
        ) : (
          <QuorviPrimaryButton disabled={loading || shift === undefined} onClick={() => ask("open")}>
            Abrir nueva jornada
          </QuorviPrimaryButton>
        )}
      </div>
      {shift && <ShiftFigures shift={shift} />}
      {shift?.reconciliationStatus === "required" && shift.status === "closed" && (
        <p role="alert" className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          Una corrección posterior al cierre cambió el efectivo esperado a {formatMoney(shift.latestExpectedCash)}.
          Conservamos el cierre original: un administrador debe revisar la diferencia y dejar la corrección contable.
        </p>
      )}
      <p className="text-muted text-small">
        Cada apertura toma una línea base del servidor. Así pueden existir varios turnos el mismo día sin volver a
        contar cobros anteriores.
      </p>
      {mode === "open" && <OpenShiftDialog {...dialog} onOpen={onOpen} />}
      {mode === "movement" && <CashMovementDialog {...dialog} onRecord={onRecordCashMovement} />}
      {mode === "close" && shift && (
        <CloseShiftDialog
          {...dialog}
          expectedCash={shift.expectedCash}
          openOrderCount={openOrderCount}
          onClose={onClose}
        />
      )}
    </FoldedSection>
  );
}

/** The shift's state. One that hasn't been read yet must not look as if there were none. */
function describeState(shift: RestaurantShift | null | undefined): { tone: StatusTone; label: string } | undefined {
  if (shift === undefined) return undefined;
  if (shift === null) return { tone: "neutral", label: "Sin jornada" };
  if (shift.status === "open") return { tone: "success", label: "Abierta" };
  return shift.reconciliationStatus === "required"
    ? { tone: "warning", label: "Revisión requerida" }
    : { tone: "neutral", label: "Cerrada" };
}

function ShiftFigures({ shift }: { shift: RestaurantShift }) {
  const { totals } = shift;
  return (
    <Tiles
      tiles={[
        ["Fecha operativa", shift.businessDate || "—"],
        ["Base inicial", formatMoney(shift.openingCash)],
        ["Efectivo cobrado", formatMoney(totals.cashCollected)],
        ["Efectivo esperado", formatMoney(shift.expectedCash)],
        ["Entradas de caja", formatMoney(shift.cashPayIn)],
        ["Salidas de caja", formatMoney(shift.cashPayOut)],
        ["Pedidos cobrados", formatMoney(totals.paidRevenue)],
        shift.status === "closed"
          ? ["Diferencia final", formatMoney(shift.cashDifference)]
          : ["Pendiente por cobrar", formatMoney(totals.pendingRevenue)],
      ]}
    />
  );
}
