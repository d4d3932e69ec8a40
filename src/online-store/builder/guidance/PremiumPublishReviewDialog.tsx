/*
 * Shows a finished publish review in a modal: key figures, the pages with their search state, the
 * quality, and one list of everything pending. It decides nothing about whether the design may go
 * out, and follows the review's canPublish. Three callbacks lead out of it: back to the editor, on
 * to publishing, or to the place where a point can be fixed. The helpers at the end draw the rows
 * of the pending list and the state icons.
 */
import { ChevronRight, CircleAlert, CircleCheck, X } from "lucide-react";
import { countOf } from "../../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { Tiles } from "../../../ui/Tiles";
import type { PremiumGuidancePlace } from "./designedSite";
import type { PremiumPublishReview, PremiumPublishWarning } from "./publishReview";

interface PremiumPublishReviewDialogProps {
  /**
   * Taken as it is, with no fresh check here. The caller has to compute it from the design that
   * onConfirm will publish, or the figures and the button would speak of another one.
   */
  review: PremiumPublishReview;
  /**
   * Shared by the modal's own closing, the cross in the header and "Volver al editor", so it
   * shouldn't do more than leave the dialog.
   */
  onCancel: () => void;
  /**
   * Can't be reached from the button while canPublish is false, since the button is then disabled.
   */
  onConfirm: () => void;
  /** Opens the place where a pending point can be fixed. The caller then closes the dialog. */
  onOpenPlace: (place: PremiumGuidancePlace) => void;
}

/** From this score on, quality is shown as good. */
const GOOD_FROM = 75;

/** The last check before a design is published: what buyers will see, and what is still missing. */
export function PremiumPublishReviewDialog({
  review,
  onCancel,
  onConfirm,
  onOpenPlace,
}: PremiumPublishReviewDialogProps) {
  // The quality block draws on two of these: its number comes from summary and its sentence from
  // quality. Both have to stem from the same review to agree.
  const { canPublish, pages, warnings, faults, quality, summary } = review;
  // Joins both lists, warnings first, so that one list can draw them. Severity comes after the
  // spread, so each fault counts as "important" and gets the warning colour, not the blocking one.
  // Without "as const" the type would widen to string and no longer fit Warning. The ids serve as
  // keys of the joined list, so a warning and a fault mustn't share one.
  const pending = [...warnings, ...faults.map((fault) => ({ ...fault, severity: "important" as const }))];
  // Affects just the ground and the icon of the quality block. A score of 75 is good and 74 isn't,
  // but with canPublish set, a design at 40% can still be confirmed.
  const isGood = summary.qualityScore >= GOOD_FROM;
  // isOpen is fixed to true, so the caller shows and hides the dialog by drawing it or not. With
  // the modal's header hidden, the one below supplies the title and the cross. A page without a
  // ready search description gets a button in place of a plain badge. It leads to the "seo" tool
  // with that page's id, and its target "seo" is the same value that the session uses for
  // selecting search texts. The pending points don't disable the confirm button by themselves.
  return (
    <QuorviModal
      isOpen
      hideHeader
      onClose={onCancel}
      maxWidth="sm:max-w-4xl"
      backLayerLabel="Confirmar publicacion premium"
      bodyClassName="flex flex-col gap-4"
    >
      <header className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <p className="font-medium text-caption text-muted uppercase tracking-wide">Revision final</p>
          <h2 className="font-semibold text-title">Confirmar publicacion premium</h2>
          <p className="mt-1 max-w-prose text-muted text-small">
            Quorvi revisa estructura, SEO, calidad visual y alcance antes de publicar. Guardar borrador no publica ni
            indexa.
          </p>
        </div>
        <button
          type="button"
          aria-label="Cerrar revision de publicacion"
          onClick={onCancel}
          className="grid size-11 shrink-0 place-items-center rounded-full text-muted hover:bg-surface-2"
        >
          <X size={20} aria-hidden />
        </button>
      </header>

      <Tiles
        tiles={[
          ["Paginas", summary.pageCount],
          ["Secciones visibles", summary.visibleSectionCount],
          ["Productos disponibles", summary.productCount],
          ["Calidad", `${summary.qualityScore}%`],
        ]}
      />

      <p className="text-small">
        Los compradores ven este diseño cuando guardes los ajustes y publiques el catálogo. Hasta entonces la tienda
        sigue como está.
      </p>

      <div className="grid items-start gap-4 md:grid-cols-2">
        <section className="rounded-card border border-line p-3">
          <div className="flex items-start gap-2">
            <div className="min-w-0 flex-1">
              <h3 className="font-semibold">Rutas publicables</h3>
              <p className="text-muted text-small">Solo paginas visibles preparadas por el builder.</p>
            </div>
            <CircleCheck size={20} aria-hidden className={canPublish ? "text-good" : "text-muted"} />
          </div>
          <ul className="mt-2 divide-y divide-line">
            {pages.map(({ id, title, path, visibleSectionCount, seoDescriptionReady }) => (
              <li key={id} className="flex items-center gap-2 py-2">
                <div className="min-w-0 flex-1">
                  <p className="wrap-anywhere font-medium">{title}</p>
                  <p className="wrap-anywhere text-muted text-small">
                    {path} · {countOf(visibleSectionCount, "sección visible", "secciones visibles")}
                  </p>
                </div>
                {seoDescriptionReady ? (
                  <QuorviStatusBadge tone="success">SEO listo</QuorviStatusBadge>
                ) : (
                  <button
                    type="button"
                    aria-label={`SEO revisar: ${title}`}
                    onClick={() => onOpenPlace({ panelId: "seo", pageId: id, targetId: "seo" })}
                    className="shrink-0 rounded-full hover:underline"
                  >
                    <QuorviStatusBadge tone="warning">SEO revisar</QuorviStatusBadge>
                  </button>
                )}
              </li>
            ))}
          </ul>
        </section>

        <div className="grid gap-4">
          <section className={`flex gap-2 rounded-card p-3 ${isGood ? "bg-good-ground" : "bg-warn-ground"}`}>
            <StateIcon tone={isGood ? "good" : "warn"} />
            <div>
              <h3 className="font-semibold">Calidad {summary.qualityScore}%</h3>
              <p className="text-small">{quality.summary}</p>
            </div>
          </section>
          <section className="rounded-card border border-line p-3">
            <h3 className="font-semibold">SEO e indexacion</h3>
            <p className="text-small">{summary.indexingMode}</p>
            <p className="mt-1 text-muted text-small">
              La publicacion respeta acceso activo, noindex y no toca dominio, sitemap, Functions o reglas.
            </p>
          </section>
          <section className="rounded-card border border-line p-3">
            <h3 className="font-semibold">Pendientes</h3>
            {pending.length > 0 ? (
              <ul className="-mx-1 mt-1">
                {pending.map((warning) => (
                  <Warning key={warning.id} {...warning} onOpen={() => onOpenPlace(warning.place)} />
                ))}
              </ul>
            ) : (
              <p className="text-muted text-small">Sin bloqueos detectados para esta publicacion.</p>
            )}
          </section>
        </div>
      </div>

      <p className="text-muted text-small">
        Publicar conserva el builder sanitizado y exige el flujo normal de guardado.
      </p>
      <ModalActions>
        <QuorviSecondaryButton onClick={onCancel}>Volver al editor</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onConfirm} disabled={!canPublish}>
          Confirmar publicacion
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * The row is spread from a pending point, but its place isn't used here: the caller has already
 * bound it into onOpen. Blocking points get the bad colour and all others the warning one.
 */
function Warning({ label, severity, onOpen }: PremiumPublishWarning & { onOpen: () => void }) {
  // The whole row is the button, so the label and the arrow can both be pressed. On touch screens
  // it grows from min-h-9 to min-h-11 to suit a finger.
  return (
    <li>
      <button
        type="button"
        onClick={onOpen}
        className="flex min-h-9 w-full items-center gap-2 rounded-control px-1 py-1 text-left text-small hover:bg-surface-2 pointer-coarse:min-h-11"
      >
        <StateIcon tone={severity === "blocking" ? "bad" : "warn"} />
        <span className="flex-1">{label}</span>
        <ChevronRight size={16} aria-hidden className="shrink-0 text-muted" />
      </button>
    </li>
  );
}

/**
 * The keys also define which tones StateIcon accepts, so adding a colour here widens its type. The
 * class names are written out in full because Tailwind finds classes by scanning the source text,
 * and a name put together from parts would get no style.
 */
const ICON_COLOURS = { good: "text-good", warn: "text-warn", bad: "text-bad" };

function StateIcon({ tone }: { tone: keyof typeof ICON_COLOURS }) {
  // "warn" and "bad" share this shape and differ by colour. The icon is hidden from screen
  // readers, so the text beside it has to carry the meaning.
  const Icon = tone === "good" ? CircleCheck : CircleAlert;
  return <Icon size={18} aria-hidden className={`shrink-0 ${ICON_COLOURS[tone]}`} />;
}
