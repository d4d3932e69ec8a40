/*
 * Draws one restore point with its label, moment and figures, and sets it against the current
 * draft so that the owner sees what going back would change. The figures come from the summary
 * stored with the point, while the comparison is worked out here from the point, the draft and the
 * store. The point's source decides whether the card stands out as one made automatically. A press
 * on the button hands the point's id to the parent, which does the restoring.
 */
import { RotateCcw } from "lucide-react";
import { memo, useMemo } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { createDateStyle } from "../../../core/rules/dateTexts";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelFigure } from "../controls/panelParts";
import {
  BEFORE_RESTORING,
  comparePremiumRestorePoint,
  getRestorePointSourceLabel,
  type PremiumRestorePoint,
} from "./restorePoints";

/** Where restore points come from that the designer made by itself, before it changed a lot at once. */
const AUTOMATIC_SOURCES = [
  "antes-plantilla",
  "antes-paquete",
  "antes-plantilla-pagina",
  "antes-importar-borrador",
  "antes-eliminar-pagina",
  BEFORE_RESTORING,
];
/**
 * The card lists the first differences only: of five, the last two are left out. The comparison's
 * own summary stands above the list in any case.
 */
const SHOWN_DIFFERENCES = 3;

/**
 * Created once and shared by all calls, so a long list of cards doesn't build a date format for
 * each.
 */
const momentStyle = createDateStyle({ day: "2-digit", month: "short", hour: "2-digit", minute: "2-digit" });

/**
 * Turns a stored date into a short day and time. A text that isn't a date, such as an empty one,
 * parses to NaN and gives "Ahora", so NaN never reaches the date format.
 */
export function formatPointMoment(createdAt: string): string {
  const time = Date.parse(createdAt);
  return Number.isNaN(time) ? "Ahora" : momentStyle.format(time);
}

interface RestorePointCardProps {
  point: PremiumRestorePoint;
  currentDraft: PremiumStoreConfig;
  store: StoreRecord;
  /**
   * Receives the id, not the point, so the parent has to look the point up itself.
   */
  onRestore: (pointId: string) => void;
}

/**
 * With memo, a card is drawn again only when one of its props is a different object or function.
 * Typing a name in the panel above therefore leaves the cards alone, as long as the parent passes
 * the same ones.
 */
export const RestorePointCard = memo(function RestorePointCard(props: RestorePointCardProps) {
  const { point, currentDraft, store, onRestore } = props;
  const { summary } = point;
  // Depends on the identity of the three objects, not on their content. A draft that was changed
  // in place would keep the old comparison on screen.
  const comparison = useMemo(
    () => comparePremiumRestorePoint(point, currentDraft, store),
    [point, currentDraft, store],
  );
  // Matches the source exactly. "antes-plantilla" gives the warning colours, the explanation and
  // the restore attribute. With a source that isn't in the list the attribute is undefined, and
  // React leaves it out.
  const isAutomatic = AUTOMATIC_SOURCES.includes(point.source);
  return (
    <PanelCard
      data-premium-builder-session-version={point.id}
      data-premium-builder-session-action-restore={isAutomatic ? point.source : undefined}
      title={point.label}
      text={`${formatPointMoment(point.createdAt)} · ${summary.publishStatus || "draft"}`}
      className={isAutomatic ? "border-warn! bg-warn-ground" : ""}
    >
      <QuorviStatusBadge label={getRestorePointSourceLabel(point.source)} className="self-start" />
      {isAutomatic && (
        <p className="text-caption">
          Punto creado automaticamente antes de una accion grande. Puedes volver aqui si el cambio no convence.
        </p>
      )}
      <div
        data-premium-builder-session-comparison-status={comparison.isSame ? "same" : "changed"}
        className="text-caption"
      >
        <p className="font-semibold">Comparacion local</p>
        <p className="text-muted">{comparison.ok ? comparison.summary : "Este punto no se puede recuperar."}</p>
        <ul>
          {comparison.differences.slice(0, SHOWN_DIFFERENCES).map(({ id, label, current, target }) => (
            <li key={id} className="break-words">{`${label}: actual ${current} / punto ${target}`}</li>
          ))}
        </ul>
      </div>
      <div className="grid grid-cols-3 gap-2">
        <PanelFigure label="Paginas" value={summary.pageCount} />
        <PanelFigure label="Visibles" value={summary.visibleSectionCount} />
        <PanelFigure label="Vista" value={summary.deviceMode || "desktop"} />
      </div>
      <PanelButton icon={RotateCcw} onClick={() => onRestore(point.id)}>
        Restaurar este punto
      </PanelButton>
    </PanelCard>
  );
});
