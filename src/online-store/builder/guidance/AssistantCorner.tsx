import { memo, useDeferredValue, useMemo } from "react";
import { buildPremiumAssistantReport } from "./assistant";
import type { DesignedStore, PremiumGuidancePlace } from "./designedSite";
import { PremiumBuilderAssistant } from "./PremiumBuilderAssistant";

interface AssistantCornerProps {
  designed: DesignedStore;
  selectedId: string;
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
  return (
    <div className="absolute right-91 bottom-3 z-10 flex max-h-[calc(100%-1.5rem)]">
      <PremiumBuilderAssistant
        assistant={assistant}
        open={isOpen}
        onToggle={onToggle}
        onApplySuggestion={onOpenPlace}
      />
    </div>
  );
});
