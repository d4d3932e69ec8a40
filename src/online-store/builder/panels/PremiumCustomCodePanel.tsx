/*
 * Manages the functions with custom code on the active page: it lists them, opens the editor for a
 * new or existing one, and offers a way to support. The draft, the open state and the feedback
 * belong to the parent, and this panel only reports what was pressed or typed. An empty sectionId
 * in the draft stands for a new function, and any other names the function being edited; the
 * limit, the titles and the marked row depend on it. The code is handled here as plain text, for
 * counting and editing, and isn't run by the panel.
 */
import { Code, LifeBuoy, X } from "lucide-react";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import { getPremiumSectionLabel } from "../../../store-design/builderSection";
import { LONGEST_CODE } from "../../../store-design/customCode";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { RowButton } from "../../../ui/controls/RowButton";
import { PREMIUM_PAGE_WIDGET_LIMIT, type PremiumCustomCodeDraft } from "../builderTables";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelHead } from "../controls/panelParts";
import type { PremiumSafeCodeSummary } from "../guidance/safeCode";

/**
 * The widgets must be the complete list for the page, because their number is compared with the
 * limit.
 */
interface PremiumCustomCodePanelProps {
  safeCodeSummary: PremiumSafeCodeSummary;
  /** The functions of the active page. */
  widgets: readonly PremiumBuilderSection<"programmableWidget">[];
  /**
   * The editor is drawn only while this is true. The draft exists in either case, so a row is
   * marked as current only if the editor is open as well.
   */
  composerOpen: boolean;
  draft: PremiumCustomCodeDraft;
  /** The result of the last action. */
  feedback: string;
  onCreate: () => void;
  /**
   * Gets the whole section and not just its id, so the parent can fill the draft from its
   * settings.
   */
  onEdit: (section: PremiumBuilderSection<"programmableWidget">) => void;
  onCancel: () => void;
  /**
   * Called at each change of a field with that field alone; the parent must merge it into the
   * draft and pass the result back.
   */
  onDraftPatch: (patch: Partial<PremiumCustomCodeDraft>) => void;
  onSave: () => void;
  onRequestSupport: () => void;
}

/**
 * Groups digits the Colombian way, so 12000 is shown as "12.000". One formatter serves the rows
 * and the counter, as creating one is costlier than using it.
 */
const numbers = new Intl.NumberFormat("es-CO");
/**
 * Shown as a placeholder only. It never becomes the draft's code, so an untouched editor still
 * counts as empty and can't be saved.
 */
const EXAMPLE = `<div id="app">Mi funcion</div>
<style>/* Tus estilos */</style>
<script>/* Tu codigo */</script>`;

/** Edits small programs of the store's own, such as a calculator or a table of sizes. They run in an isolated frame. */
export function PremiumCustomCodePanel(props: PremiumCustomCodePanelProps) {
  const { safeCodeSummary, widgets, composerOpen, draft, feedback, onCreate, onEdit, onRequestSupport } = props;
  // Saving an existing function adds none, so it needs no free place. On a page that has reached
  // the limit, a draft with an empty sectionId gives false, and one with the id of a function
  // gives true. The editor's save button also asks for code that is more than white space.
  const hasRoom = draft.sectionId !== "" || widgets.length < PREMIUM_PAGE_WIDGET_LIMIT;
  return (
    <div data-premium-builder-safe-code-mode={safeCodeSummary.mode} className="flex flex-col gap-4 p-4">
      <PanelHead
        eyebrow="Programar"
        title="Funciones especiales para tu web"
        text="Agrega una funcion propia en un entorno aislado o solicita a Quorvi un desarrollo avanzado conectado profesionalmente."
      />
      <PanelCard
        title="Insertar tu propio codigo"
        text="Pega HTML, CSS y JavaScript para calculadoras, tablas o interacciones locales. Se ejecuta sin acceso a Quorvi, cookies, red, formularios ni datos privados."
      >
        <PanelButton icon={Code} disabled={!hasRoom} onClick={onCreate}>
          {hasRoom ? "Agregar funcion con codigo" : "Limite de funciones alcanzado"}
        </PanelButton>
        <p className="text-caption text-muted">Maximo {PREMIUM_PAGE_WIDGET_LIMIT} por pagina</p>
      </PanelCard>
      <PanelCard
        title="Solicitar desarrollo de una funcion avanzada para tu web a traves de soporte"
        text="Si necesitas un simulador, cotizador o una experiencia especial, Soporte evaluara si puede incluirse como novedad general de Quorvi. Si es de uso exclusivo para tu tienda, puede requerir una cotizacion y costo adicional."
      >
        <PanelButton icon={LifeBuoy} onClick={onRequestSupport}>
          Abrir Soporte
        </PanelButton>
      </PanelCard>
      {composerOpen && <CodeComposer {...props} canSave={hasRoom && draft.code.trim() !== ""} />}
      {widgets.length > 0 && (
        <PanelCard title="Funciones de esta pagina">
          <ul className="flex flex-col gap-1">
            {widgets.map((widget) => (
              <li key={widget.id}>
                <button
                  type="button"
                  aria-current={widget.id === draft.sectionId && composerOpen ? "true" : undefined}
                  onClick={() => onEdit(widget)}
                  className="min-h-11 w-full rounded-control px-2.5 py-1.5 text-left hover:bg-surface-2 aria-[current]:bg-surface-2"
                >
                  <span className="block font-medium text-small">
                    {widget.settings.title || getPremiumSectionLabel(widget)}
                  </span>
                  <span className="block text-caption text-muted">
                    Codigo aislado - {numbers.format(widget.settings.code.length)} caracteres
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </PanelCard>
      )}
      <p role="status" className="text-small empty:hidden">
        {feedback}
      </p>
      <SafetyNotes summary={safeCodeSummary} />
    </div>
  );
}

/**
 * Edits the draft for both cases: sectionId decides between the wording for a new function and for
 * an existing one, and onSave is the same for both. The height leaves as the text of the field, so
 * reading it as a number is up to the receiver, and an empty height is shown as 420.
 */
function CodeComposer({
  draft: { sectionId, title, code, height },
  canSave,
  onCancel,
  onDraftPatch,
  onSave,
}: PremiumCustomCodePanelProps & { canSave: boolean }) {
  // The key gives each function its own fields. When another one is opened, React builds the card
  // anew, so that no state of an input, such as the cursor or the undo history, is carried over.
  return (
    <PanelCard
      key={sectionId}
      title={sectionId ? "Editar funcion" : "Nueva funcion programada"}
      text="El codigo se guarda dentro del borrador premium y se publica solo cuando confirmes la publicacion de la web."
      aside={<RowButton icon={X} name="Cerrar editor de codigo" onClick={onCancel} />}
    >
      <PremiumField label="Nombre de la funcion">
        <PremiumTextInput
          value={title}
          maxLength={90}
          onChange={({ target }) => onDraftPatch({ title: target.value })}
        />
      </PremiumField>
      <PremiumField label="Alto del bloque (px)">
        <PremiumTextInput
          type="number"
          inputMode="numeric"
          min={240}
          max={900}
          value={height || 420}
          onChange={({ target }) => onDraftPatch({ height: target.value })}
        />
      </PremiumField>
      <PremiumField label="HTML, CSS y JavaScript">
        <PremiumTextArea
          rows={15}
          spellCheck={false}
          placeholder={EXAMPLE}
          value={code}
          onChange={({ target }) => onDraftPatch({ code: target.value })}
          className="font-mono"
        />
      </PremiumField>
      <p className="flex justify-between gap-2 text-caption text-muted">
        <span>Entorno aislado</span>
        <span className={code.length > LONGEST_CODE ? "text-warn" : ""}>
          {numbers.format(code.length)} / {numbers.format(LONGEST_CODE)}
        </span>
      </p>
      <QuorviPrimaryButton disabled={!canSave} onClick={onSave}>
        {sectionId ? "Guardar cambios de la funcion" : "Agregar funcion a esta pagina"}
      </QuorviPrimaryButton>
    </PanelCard>
  );
}

/** Lists what the code can't do, and the description of the page that support would read. None of it can be run. */
function SafetyNotes({ summary: { restrictions, snippets, structure } }: { summary: PremiumSafeCodeSummary }) {
  // Starts closed, as a details element without "open" does. The restrictions serve as their own
  // keys, so their texts must differ from one another. The structure is turned into indented JSON
  // and put in as text, which React escapes, so markup inside it would be shown and not
  // interpreted.
  return (
    <details className="rounded-card border border-line p-3 text-small">
      <summary className="cursor-pointer font-semibold">Protecciones y estructura segura</summary>
      <ul className="mt-3 flex flex-wrap gap-1.5">
        {restrictions.map((restriction) => (
          <li key={restriction} className="rounded-full bg-surface-2 px-2.5 py-1 text-caption">
            {restriction}
          </li>
        ))}
      </ul>
      <ul className="mt-3 flex flex-col gap-2">
        {snippets.map(({ id, title, description }) => (
          <li key={id}>
            <span className="block font-medium">{title}</span>
            <span className="block text-caption text-muted">{description}</span>
          </li>
        ))}
      </ul>
      <pre className="mt-3 max-h-60 overflow-auto rounded-control bg-surface-2 p-2.5 text-caption">
        {JSON.stringify(structure, null, 2)}
      </pre>
    </details>
  );
}
