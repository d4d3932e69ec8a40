import { memo, type RefObject, useDeferredValue, useEffect, useMemo, useRef } from "react";
import { buildPremiumAssistantReport } from "./assistant";
import type { DesignedStore, PremiumGuidancePlace } from "./designedSite";
import { PremiumBuilderAssistant } from "./PremiumBuilderAssistant";

interface AssistantCornerProps {
  designed: DesignedStore;
  selectedId: string;
  /** The open tool. */
  panel: string;
  isOpen: boolean;
  onToggle: () => void;
  onOpenPlace: (place: PremiumGuidancePlace) => void;
}

/** The assistant in the lower corner of the page. Its advice is computed after the typing was drawn. */
export const AssistantCorner = memo(function AssistantCorner(props: AssistantCornerProps) {
  const { isOpen, onToggle, onOpenPlace } = props;
  const designed = useDeferredValue(props.designed);
  const selectedId = useDeferredValue(props.selectedId);
  const assistant = useMemo(() => buildPremiumAssistantReport(designed, selectedId), [designed, selectedId]);
  const corner = useRef<HTMLDivElement>(null);
  useClosing(corner, props);
  return (
    <div ref={corner} className="absolute right-3 bottom-3 z-10 flex max-h-[calc(100%-1.5rem)]">
      <PremiumBuilderAssistant
        assistant={assistant}
        open={isOpen}
        onToggle={onToggle}
        onApplySuggestion={onOpenPlace}
      />
    </div>
  );
});

const UNREAD_MS = 10_000;

/**
 * Closes the assistant after a while, since it covers a part of the page, but not while somebody points at it or uses
 * it by keyboard.
 */
function useClosing(
  corner: RefObject<HTMLElement | null>,
  { isOpen, selectedId, panel, onToggle }: AssistantCornerProps,
) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever chooses something else has as much time again.
  useEffect(() => {
    if (!isOpen) return;
    const isRead = () => corner.current?.matches(":hover, :has(:focus-visible)");
    const timer = setInterval(() => isRead() || onToggle(), UNREAD_MS);
    return () => clearInterval(timer);
  }, [isOpen, selectedId, panel, onToggle]);
}
