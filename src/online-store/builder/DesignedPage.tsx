import { memo, useDeferredValue, useMemo } from "react";
import { PremiumBuilderCanvas } from "./canvas/PremiumBuilderCanvas";
import type { EditingSession } from "./editingSession";
import type { DesignedStore } from "./guidance/designedSite";
import { applyPremiumTemplate } from "./templates/applyTemplate";
import type { BuilderHandlers } from "./useBuilderHandlers";

interface DesignedPageProps extends Pick<EditingSession, "selectedId" | "preview"> {
  designed: DesignedStore;
  handlers: BuilderHandlers;
}

const Canvas = memo(PremiumBuilderCanvas);

/** The page that is designed or previewed. It is drawn after the forms, so that typing never waits for it. */
export function DesignedPage({ handlers, ...shownNow }: DesignedPageProps) {
  const { designed, selectedId, preview } = useFollowing(shownNow);
  const { builder, draft, store, catalog } = designed;
  const templateId = preview?.templateId;
  const shown = useMemo(
    () => (templateId ? applyPremiumTemplate(builder, templateId, draft, store) : builder),
    [builder, templateId, draft, store],
  );
  return (
    <main className="min-w-0 flex-1">
      <Canvas
        builder={shown}
        catalog={catalog}
        premiumConfig={draft}
        selectedId={templateId ? "" : selectedId}
        previewMode={preview !== undefined}
        previewPageId={preview?.pageId}
        onSelect={handlers.onCanvasSelect}
        onImageEdit={handlers.onOpenImageEditor}
        onSectionMove={handlers.onSectionMove}
        onSectionDuplicate={handlers.onSectionDuplicate}
        onSectionRemove={handlers.onSectionRemove}
        onPreviewNavigate={handlers.onPreviewNavigate}
      />
    </main>
  );
}

/** Defers all of it together: the selected section is scrolled into view, and may have only just been added. */
function useFollowing({ designed, selectedId, preview }: Omit<DesignedPageProps, "handlers">) {
  const scene = useMemo(() => ({ designed, selectedId, preview }), [designed, selectedId, preview]);
  return useDeferredValue(scene);
}
