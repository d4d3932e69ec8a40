import { memo, type RefObject, useDeferredValue, useEffect, useMemo, useRef } from "react";
import { buildPremiumAssistantReport } from "./assistant";
import type { DesignedStore, PremiumGuidancePlace } from "./designedSite";
import { PremiumBuilderAssistant } from "./PremiumBuilderAssistant";

interface AssistantCornerProps {
  designed: DesignedStore;
  selectedId: string;
  /** The tool at hand. */
  panel: string;
  isOpen: boolean;
  onToggle: () => void;
  onOpenPlace: (place: PremiumGuidancePlace) => void;
}

/** Over the page's lower corner. The store is looked through after what is typed. */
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

/** It covers a part of the page, and goes away by itself; not while somebody points at it or goes through it by keyboard. */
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
