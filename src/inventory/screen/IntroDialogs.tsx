/*
 * Holds the introductions of the inventory, which share one layout: a bold first line, quieter
 * lines below it and a button to go on. The welcome remembers by itself that it was seen. The
 * other two leave that to their caller, so they are open for as long as they are mounted.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { InventoryTexts } from "./inventoryTexts";
import { useSeenIntro } from "./useSeenIntro";

interface WelcomeDialogProps {
  texts: InventoryTexts;
  /** A text that identifies the person and the store. The dialog is shown once for both. */
  scope: string;
}

/** Welcomes people who open an inventory without any products. */
export function WelcomeDialog({ texts: { welcome }, scope }: WelcomeDialogProps) {
  // The scope is part of the key, so another person or another store on the same device gets a
  // welcome of its own.
  const [isSeen, markSeen] = useSeenIntro(`quorvi-inventory-welcome:${scope}`);
  // The button and every other way of closing the dialog call `markSeen`, so dismissing the
  // welcome also counts as having read it.
  return (
    <QuorviModal
      isOpen={!isSeen}
      mobileFull
      title={welcome.title}
      backLayerId="inventory:welcome"
      backLayerLabel={welcome.backLayerLabel}
      backLayerPriority={820}
      bodyClassName="flex flex-col gap-3"
      onClose={markSeen}
    >
      <IntroLines lines={welcome.lines} />
      <QuorviPrimaryButton onClick={markSeen} className="mt-auto">
        Entendido
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}

interface GroupsIntroDialogProps {
  texts: InventoryTexts;
  onClose: () => void;
  onCreate: () => void;
}

/** Explains component groups before the first one is created. */
export function GroupsIntroDialog({ texts: { groupsIntro }, onClose, onCreate }: GroupsIntroDialogProps) {
  // Cancelling and creating reach the caller separately, which lets it remember the introduction
  // just for those who went on to create a group.
  return (
    <QuorviModal
      isOpen
      mobileFull
      title={groupsIntro.title}
      backLayerId="inventory:ingredient-groups-intro"
      backLayerPriority={830}
      bodyClassName="flex flex-col gap-3"
      onClose={onClose}
    >
      <IntroLines lines={groupsIntro.lines} />
      <ModalActions className="mt-auto">
        <QuorviSecondaryButton onClick={onClose}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onCreate}>Crear grupo</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

interface CountIntroDialogProps {
  texts: InventoryTexts;
  onClose: () => void;
  onContinue: () => void;
}

/** Explains the physical count before the first one. */
export function CountIntroDialog({ texts: { countIntro }, onClose, onContinue }: CountIntroDialogProps) {
  // Nothing is stored here either. Closing and continuing are different callbacks, so the caller
  // can tell whether the count should start.
  return (
    <QuorviModal
      isOpen
      mobileFull
      title={countIntro.title}
      backLayerId="inventory:physical-count-intro"
      backLayerLabel={countIntro.backLayerLabel}
      backLayerPriority={830}
      bodyClassName="flex flex-col gap-3"
      onClose={onClose}
    >
      <IntroLines lines={countIntro.lines} />
      <QuorviPrimaryButton onClick={onContinue} className="mt-auto">
        Continuar
      </QuorviPrimaryButton>
    </QuorviModal>
  );
}

/**
 * Splits the text into a lead and the rest: of the lines "A", "B" and "C", "A" is bold and the
 * others are muted. The lines serve as React keys, so two equal lines after the first would clash.
 */
function IntroLines({ lines: [first, ...others] }: { lines: readonly string[] }) {
  return (
    <>
      <p className="font-semibold">{first}</p>
      {others.map((line) => (
        <p key={line} className="text-muted">
          {line}
        </p>
      ))}
    </>
  );
}
