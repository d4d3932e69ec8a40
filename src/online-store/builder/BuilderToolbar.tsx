/*
 * Draws the bar above the designer's canvas, with undo, preview, screen size, saving and
 * publishing. It holds no state of the design: the parent passes in what to show, and presses go
 * out through the handlers. The exception is the quality score, which QualityChip reads from the
 * session by itself, so that an edit redraws that chip rather than the whole bar. Saving and
 * publishing are both blocked while a template is tried on, and publishing also while the store
 * lacks something.
 */
import { ExternalLink, type LucideIcon, Menu, Redo2, Undo2 } from "lucide-react";
import { memo, type ReactNode, useDeferredValue, useMemo } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand/vanilla";
import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { PremiumBreakpoint } from "../../store-design/designSystem/recipes";
import { useIsVastScreen } from "../../ui/useIsWideScreen";
import type { PremiumExperienceMode } from "./builderPreferences";
import { premiumBuilderViewports } from "./builderTables";
import { type EditingSession, getSessionBuilder } from "./editingSession";
import { buildPremiumQualityAudit } from "./guidance/qualityAudit";
import { PremiumExperienceToggle } from "./PremiumExperienceToggle";
import { PreviewLink } from "./PreviewLink";
import { describeReadiness } from "./readiness";
import type { BuilderHandlers } from "./useBuilderHandlers";

interface BuilderToolbarProps {
  title: string;
  status: string;
  canUndo: boolean;
  canRedo: boolean;
  /**
   * Only changes the label of the preview button. It doesn't block saving or publishing by itself.
   */
  isPreviewing: boolean;
  /** True while a template is tried on, which isn't what would be saved or published. */
  isTryingTemplate: boolean;
  experienceMode: PremiumExperienceMode;
  deviceMode: PremiumBreakpoint;
  /** How many things the store still needs before it can be published. */
  pendingCount: number;
  /** Names the first of them. */
  missing: string;
  /**
   * When empty, the link to the public page is left out.
   */
  previewUrl: string;
  /**
   * The store itself is passed, not its present content. Passing the builder would change a prop
   * with each edit and defeat `memo`.
   */
  session: StoreApi<EditingSession>;
  catalog: StorefrontCatalog;
  /**
   * Has to keep its identity between renders, for the same reason as the session.
   */
  handlers: BuilderHandlers;
}

/** `memo` spares the toolbar from being drawn for each letter that somebody types: none of its props change with it. */
export const BuilderToolbar = memo(function BuilderToolbar(props: BuilderToolbarProps) {
  const { title, status, canUndo, canRedo, isPreviewing, deviceMode, pendingCount, previewUrl, handlers } = props;
  const { session, catalog, isTryingTemplate, missing } = props;
  // Decides whether QualityChip exists at all, so a smaller screen doesn't pay for the audit. The
  // readiness chip is merely hidden by CSS, as its text costs next to nothing.
  const hasRoom = useIsVastScreen();
  return (
    <header className="flex h-13 shrink-0 items-center gap-1 border-line border-b bg-surface px-2">
      <IconButton label="Abrir menu Quorvi" title="Menu Quorvi" icon={Menu} onClick={handlers.onOpenMenu} />
      <div className="min-w-36 flex-1 px-1">
        <h1 className="truncate font-semibold">{title}</h1>
        <p role="status" title={status} className="truncate text-caption text-muted">
          {status}
        </p>
      </div>
      <IconButton label="Deshacer" icon={Undo2} onClick={handlers.onUndo} disabled={!canUndo} />
      <IconButton label="Rehacer" icon={Redo2} onClick={handlers.onRedo} disabled={!canRedo} />
      <div className="sideways-row flex min-w-0 items-center gap-1.5 py-1 pl-1 xl:gap-2">
        <TextButton onClick={handlers.onTogglePreview}>{isPreviewing ? "Volver a editar" : "Vista previa"}</TextButton>
        <PremiumExperienceToggle value={props.experienceMode} onChange={handlers.onExperienceMode} />
        {previewUrl && (
          <PreviewLink url={previewUrl} className="h-9 text-small">
            Publica
            <ExternalLink size={14} aria-hidden />
          </PreviewLink>
        )}
        <Chip
          onClick={handlers.onToggleAssistant}
          className={`hidden min-[1536px]:block ${pendingCount ? WARN : GOOD}`}
        >
          {describeReadiness(pendingCount)}
        </Chip>
        {hasRoom && <QualityChip session={session} catalog={catalog} handlers={handlers} />}
        <fieldset className="flex shrink-0 gap-0.5 rounded-control bg-surface-2 p-0.5">
          <legend className="sr-only">Pantalla</legend>
          {premiumBuilderViewports.map(({ id, label, icon }) => (
            <IconButton
              key={id}
              label={label}
              icon={icon}
              isChosen={id === deviceMode}
              onClick={() => handlers.onDeviceMode(id)}
            />
          ))}
        </fieldset>
        <TextButton
          title={isTryingTemplate ? APPLY_FIRST : "Lleva el diseño a los ajustes de la tienda, donde falta guardarlo"}
          onClick={handlers.onSave}
          disabled={isTryingTemplate}
        >
          Guardar
        </TextButton>
        <TextButton
          title={isTryingTemplate ? APPLY_FIRST : pendingCount > 0 ? missing : PUBLISHED_LATER}
          onClick={handlers.onPublish}
          disabled={isTryingTemplate || pendingCount > 0}
          isMain
        >
          Publicar
        </TextButton>
        <TextButton onClick={handlers.onClose}>Cerrar</TextButton>
      </div>
    </header>
  );
});

/**
 * Explains why both Guardar and Publicar are disabled. It takes precedence over the name of what
 * is missing, because the template has to be settled first.
 */
const APPLY_FIRST = "Aplica primero la plantilla, o vuelve a editar";
/**
 * Shown on Publicar once it can be pressed, since the press alone doesn't bring the design to the
 * buyers.
 */
const PUBLISHED_LATER = "Los compradores lo ven cuando guardes los ajustes y publiques el catálogo";
/**
 * The tones are shared by both chips, so that the same colour means the same in each.
 */
const GOOD = "bg-good-ground text-good";
const WARN = "bg-warn-ground text-warn";

interface ChipProps {
  className: string;
  onClick: () => void;
  children: ReactNode;
}

/** Says how the store stands. A press shows what it lacks. */
function Chip({ className, onClick, children }: ChipProps) {
  // The title is the same for both chips, because both presses open or close the assistant.
  return (
    <button
      type="button"
      title="Ver lo que falta"
      onClick={onClick}
      className={`shrink-0 rounded-full px-2.5 py-1 font-medium text-caption tabular-nums hover:underline ${className}`}
    >
      {children}
    </button>
  );
}

/** Shows the quality. It is computed after the typing was drawn, so that it doesn't slow the typing down. */
function QualityChip({ session, catalog, handlers }: Pick<BuilderToolbarProps, "session" | "catalog" | "handlers">) {
  // While somebody types, this first returns the previous builder, and the new one follows in a
  // render that React may interrupt. The score can therefore lag briefly behind the canvas.
  const builder = useDeferredValue(useStore(session, getSessionBuilder));
  // The memo is what makes deferring worthwhile: the urgent render still has the old builder,
  // finds the old result and skips the audit. Without it, the audit would run in that render too.
  const { score } = useMemo(() => buildPremiumQualityAudit({ builder, catalog }), [builder, catalog]);
  // From 90 the tone is good, from 75 to below 90 neutral, and below that a warning: 89 is neutral
  // and 74 warns.
  const tone = score >= 90 ? GOOD : score >= 75 ? "bg-info-ground text-info" : WARN;
  return <Chip onClick={handlers.onToggleAssistant} className={tone}>{`Calidad ${score}%`}</Chip>;
}

interface TextButtonProps {
  title?: string;
  /**
   * Gives the brand's colours to the main action. In this bar that is Publicar.
   */
  isMain?: boolean;
  disabled?: boolean;
  onClick: () => void;
  children: string;
}

/** A button lower than elsewhere: a designer has a mouse, and each row above the canvas takes space from it. */
function TextButton({ title, isMain = false, disabled, onClick, children }: TextButtonProps) {
  // The hover styles apply only to an enabled button, so a blocked one doesn't react as if it
  // could be pressed.
  const colours = isMain
    ? "border-transparent bg-brand text-on-brand enabled:hover:opacity-90"
    : "border-line bg-surface text-ink enabled:hover:border-ink";
  // With a coarse pointer, such as a finger, the button grows from h-9 to h-11, which is 44 pixels
  // at the usual font size.
  return (
    <button
      type="button"
      title={title}
      disabled={disabled}
      onClick={onClick}
      className={`h-9 shrink-0 rounded-control border px-2.5 font-semibold text-small xl:px-3 disabled:border-line disabled:bg-surface-2 disabled:text-muted pointer-coarse:h-11 ${colours}`}
    >
      {children}
    </button>
  );
}

interface IconButtonProps {
  label: string;
  title?: string;
  icon: LucideIcon;
  /** Set for one of several buttons that exclude each other. */
  isChosen?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

/**
 * The icon is hidden from screen readers, so the label is the button's only name, and it doubles
 * as the tooltip unless a title is given. Without isChosen, React leaves aria-pressed out, and the
 * button isn't announced as a toggle. Undo is such a plain button, while the screen sizes pass
 * true or false.
 */
function IconButton({ label, title = label, icon: Icon, isChosen, disabled, onClick }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={title}
      aria-pressed={isChosen}
      disabled={disabled}
      onClick={onClick}
      className={`flex size-9 shrink-0 items-center justify-center rounded-control disabled:opacity-35 pointer-coarse:size-11 ${isChosen ? "bg-chosen text-on-chosen" : "text-ink enabled:hover:bg-surface-2"}`}
    >
      <Icon size={18} strokeWidth={1.8} aria-hidden />
    </button>
  );
}
