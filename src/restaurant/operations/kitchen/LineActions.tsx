/*
 * Offers what can be done with one line: confirming its allergy, the next step, and a menu for the
 * rest. suitsKitchenAction decides which steps fit the line, and the staff's capabilities decide
 * who may take them. Simple steps go to onLineUpdate at once, whereas those that need an answer
 * first open a window over the board. A missing line has no next step; in its place are the
 * buttons to remove it or to put it back in the queue.
 */
import {
  Ban,
  Check,
  CircleSlash,
  Flame,
  type LucideIcon,
  Pause,
  Play,
  ShieldCheck,
  SlidersHorizontal,
  Undo2,
} from "lucide-react";
import type { ReactNode } from "react";
import { QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ActionsMenu } from "../../../ui/menu/ActionsMenu";
import type { MenuEntry } from "../../../ui/menu/MenuEntries";
import { isBlockedByAllergy, type KitchenLineAction, suitsKitchenAction } from "../../kitchen/kitchenActions";
import { hasAllergy, type KitchenLine } from "../../kitchen/kitchenLines";
import { isOperationAllowed, mayRemoveMissingDish } from "../../staff/operationCapabilities";
import type { CardPartProps } from "../boardView";
import { useSteadyPress } from "./useSteadyPress";

interface LineActionsProps extends CardPartProps {
  line: KitchenLine;
  /** Content beside the buttons. */
  children: ReactNode;
}

/**
 * A possible next step: the action that is sent, and how its button looks.
 */
interface LineStep {
  action: KitchenLineAction;
  label: string;
  icon: LucideIcon;
  /**
   * Classes that begin with "enabled:" apply only while the button can be pressed, so a disabled
   * step loses the colour that calls for a press.
   */
  look: string;
}

/** A line has one of them at most. */
const nextSteps: readonly LineStep[] = [
  { action: "fire", label: "Disparar", icon: Flame, look: "enabled:border-info enabled:text-info" },
  { action: "start", label: "Iniciar", icon: Play, look: "enabled:border-ink" },
  { action: "ready", label: "Lista", icon: Check, look: "enabled:border-good enabled:bg-good enabled:text-app" },
];

/**
 * The buttons of a line. The next step is one large button that stays in place. Steps back or aside are in a menu, so
 * that a wet finger that misses does no harm.
 */
export function LineActions({ order, line, view, isUpdating, children }: LineActionsProps) {
  const { capabilities, actions, openDialog } = view;
  const { status, allergyAcknowledgedAt } = line.kitchen;
  const press = useSteadyPress(status);
  // Whatever changes the line directly goes through press, which is told the line's status.
  // Opening a window doesn't.
  const update = (action: KitchenLineAction) => press(() => actions.onLineUpdate?.(order, line, action));
  // Hands over the order and the line as they are at this moment. Nothing is sent until somebody
  // confirms in the window.
  const ask = (mode: LineWindow) => openDialog({ name: "line", mode, order, line });
  // Without this right, the sold-out entry and the large button back to the queue aren't drawn at
  // all; the other steps stay visible but disabled.
  const mayCook = isOperationAllowed(capabilities, "update");
  // Covers only what goes through onLineUpdate. Removing a missing dish has a right and an action
  // of its own, so its button checks those: somebody who may remove but not cook can still press
  // it.
  const isDisabled = isUpdating || !actions.onLineUpdate || !mayCook;
  return (
    <div className="flex flex-wrap items-center gap-2">
      {hasAllergy(line) && (
        // The button stays once the allergy is confirmed, so that everything below keeps its place.
        <QuorviSecondaryButton
          icon={ShieldCheck}
          onClick={() => update("acknowledge_allergy")}
          disabled={isDisabled || status !== "queued" || allergyAcknowledgedAt !== ""}
          className="basis-full enabled:border-bad enabled:text-bad"
        >
          {allergyAcknowledgedAt ? "Alergia confirmada" : "Confirmar alergia"}
        </QuorviSecondaryButton>
      )}
      {children}
      <ActionsMenu
        id={`restaurant:operations:line:${order.id}:${line.lineIndex}`}
        label={`Más acciones de ${line.name}`}
        entries={[
          ...listMenuEntries(line, update, ask).map((entry) => ({ ...entry, isDisabled })),
          ...listDishEntries(line, mayCook ? actions.onDishSoldOut : undefined),
        ]}
      />
      {status === "missing" ? (
        <div className="flex basis-full gap-2 empty:hidden">
          {mayRemoveMissingDish(capabilities) && (
            <QuorviSecondaryButton
              onClick={() => ask("remove")}
              disabled={isUpdating || !actions.onRemoveMissingLine}
              className="min-h-14 flex-1 enabled:text-bad"
            >
              Retirar
            </QuorviSecondaryButton>
          )}
          {mayCook && (
            <QuorviSecondaryButton onClick={() => update("requeue")} disabled={isDisabled} className="min-h-14 flex-1">
              Volver a cola
            </QuorviSecondaryButton>
          )}
        </div>
      ) : (
        <div className="min-h-14 grow basis-30">
          <NextStep line={line} isDisabled={isDisabled} onStep={update} />
        </div>
      )}
    </div>
  );
}

/**
 * The same three modes as those of the line window in BoardDialog. A new one has to be added in
 * both places.
 */
type LineWindow = "configure" | "missing" | "remove";

function listMenuEntries(
  line: KitchenLine,
  update: (action: KitchenLineAction) => void,
  ask: (mode: LineWindow) => void,
): MenuEntry[] {
  const { status } = line.kitchen;
  // Holding acts at once, but reporting a dish as missing opens a window, because a reason is
  // asked for. The way back to the queue is listed only for a ready line; a missing one has a
  // large button for it.
  const entries: (MenuEntry | false)[] = [
    { label: "Configurar", icon: SlidersHorizontal, open: () => ask("configure") },
    suitsKitchenAction(line, "hold") && { label: "Retener", icon: Pause, open: () => update("hold") },
    suitsKitchenAction(line, "missing") && { label: "Faltante", icon: Ban, open: () => ask("missing") },
    status === "ready" && { label: "Volver a cola", icon: Undo2, open: () => update("requeue") },
  ];
  // Conditions that don't hold have left false in the list, which the menu can't show.
  return entries.filter((entry) => entry !== false);
}

/** The cook sees it first. What was ordered before stays. */
function listDishEntries({ productId }: KitchenLine, onSoldOut?: (productId: string) => unknown): MenuEntry[] {
  // A line without a product id gets no entry, as there would be nothing to mark. The entry isn't
  // disabled while the order is being updated: it concerns the product on the whole menu, not this
  // line.
  return onSoldOut && productId
    ? [{ label: "Agotado en todo el menú", icon: CircleSlash, open: () => onSoldOut(productId) }]
    : [];
}

interface NextStepProps {
  line: KitchenLine;
  isDisabled: boolean;
  onStep: (action: KitchenLineAction) => unknown;
}

function NextStep({ line, isDisabled, onStep }: NextStepProps) {
  // The first step that suits the line wins. If none does, a check mark of the same height takes
  // its place, so the card doesn't shrink.
  const step = nextSteps.find(({ action }) => suitsKitchenAction(line, action));
  // Seen from afar, and nothing that could be pressed by mistake.
  if (!step) return <Check size={32} aria-hidden className="mx-auto h-14 text-good" />;
  const { action, label, icon, look } = step;
  // Blocking is checked after the step is chosen. A step that waits for the allergy therefore
  // stays visible, disabled and with a title that says why, instead of giving way to the check
  // mark.
  const isBlocked = isBlockedByAllergy(line, action);
  return (
    <QuorviSecondaryButton
      icon={icon}
      // The line shows at once what was pressed, whenever the cloud hears of it.
      autoLoading={false}
      onClick={() => onStep(action)}
      disabled={isDisabled || isBlocked}
      title={isBlocked ? "Confirma la alerta de alergia antes de iniciar." : undefined}
      className={`min-h-14 w-full border-2 px-2 text-input ${look}`}
    >
      {label}
    </QuorviSecondaryButton>
  );
}
