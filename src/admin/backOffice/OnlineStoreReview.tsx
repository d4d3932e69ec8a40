/*
 * Renders a section about one store's online store from the store's fields alone, without keeping
 * any state. Tiles, badges, address and the copied text all come from one summary, while the
 * checklist is built from the same fields by a second call. Its two buttons copy the summary and
 * open the address in a new window.
 */
import { ExternalLink } from "lucide-react";
import type { Fields } from "../../core/rules/cloudValues";
import { buildPremiumStoreChecklist } from "../../store-design/platformReview/readiness";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { writeClipboardText } from "../../ui/feedback/clipboard";
import type { ShowNotification } from "../../ui/feedback/notification";
import { openWithoutReferrer } from "../../ui/openInNewWindow";
import { Tiles } from "../../ui/Tiles";
import { AccountSection } from "./AccountSection";
import { summarizeOnlineStore } from "./onlineStoreSummary";

/** Shows how far the designed online store is. It can't be changed here. */
export function OnlineStoreReview({ store, showNotification }: { store: Fields; showNotification: ShowNotification }) {
  // Worked out again at each render, so the copied lines can't differ from the tiles and badges
  // that are on screen at that moment.
  const summary = summarizeOnlineStore(store);
  // The failure handler is the second argument of the same call, so it answers only for the
  // clipboard. A rejected write ends in the error notice instead of an unhandled rejection.
  const copy = () =>
    writeClipboardText(summary.lines.join("\n")).then(
      () => showNotification("Resumen premium copiado"),
      () => showNotification("No se pudo copiar el resumen", "error"),
    );
  // One warning is shown per reason, and the success badge only when there are none. Reasons serve
  // as React keys, so they have to differ from each other. In the checklist, unknown is tested
  // before complete, so an item with both set reads "Sin dato" and not "OK".
  return (
    <AccountSection title="Tienda Online Premium">
      <Tiles
        tiles={[
          ["Config", summary.isEnabled ? "Creada" : "Borrador no habilitado"],
          ["Indexacion", summary.noindex ? "Noindex" : "Indexable"],
        ]}
      />
      <p className="wrap-anywhere text-muted text-small">{summary.address}</p>
      <div className="flex flex-wrap gap-2">
        {summary.reasons.map((reason) => (
          <QuorviStatusBadge key={reason} tone="warning" label={reason} />
        ))}
        {summary.reasons.length === 0 && <QuorviStatusBadge tone="success" label="Gate publicable OK" />}
      </div>
      <div className="flex flex-wrap gap-2 max-sm:*:grow">
        <QuorviSecondaryButton onClick={copy}>Copiar resumen</QuorviSecondaryButton>
        <QuorviSecondaryButton icon={ExternalLink} onClick={() => openWithoutReferrer(summary.address)}>
          Abrir preview
        </QuorviSecondaryButton>
      </div>
      <div>
        <p className="text-caption text-muted">Checklist minimo</p>
        <ul className="grid gap-x-4 text-small sm:grid-cols-2">
          {buildPremiumStoreChecklist(store, { skipProductCount: true }).items.map(
            ({ id, label, complete, unknown }) => (
              <li key={id} className={complete || unknown ? "text-good" : "text-muted"}>
                {`${label}: ${unknown ? "Sin dato" : complete ? "OK" : "Pendiente"}`}
              </li>
            ),
          )}
        </ul>
      </div>
    </AccountSection>
  );
}
