/*
 * Creates one session store and one set of handlers when the designer mounts, and returns the same
 * pair on later renders. The handlers get the current props through a ref, not from the render in
 * which they were created. After a render, one layout effect renews that ref and another passes a
 * changed store or saved draft on to the session. On unmount, `onLeave` is queued as a microtask.
 */
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { createStore, type StoreApi } from "zustand/vanilla";
import { normalizePremiumStoreConfig } from "../../store-design/storeConfig";
import { readPremiumBuilderExperienceMode, readPremiumBuilderTrayCollapsed } from "./builderPreferences";
import type { PremiumStoreBuilderProps } from "./builderProps";
import { loadPremiumRestorePoints } from "./drafts/restorePointStorage";
import { type EditingSession, openEditingSession } from "./editingSession";
import { createClosingHandlers } from "./handlers/closingHandlers";
import { createCodeHandlers } from "./handlers/codeHandlers";
import type { Designer } from "./handlers/designer";
import { createGuidanceHandlers } from "./handlers/guidanceHandlers";
import { createHistoryHandlers } from "./handlers/historyHandlers";
import { createLibraryHandlers } from "./handlers/libraryHandlers";
import { createPageHandlers } from "./handlers/pageHandlers";
import { createSectionHandlers } from "./handlers/sectionHandlers";
import { createSessionHandlers } from "./handlers/sessionHandlers";
import { createTemplateHandlers } from "./handlers/templateHandlers";
import { getHistoryScope } from "./historyScope";
import { resumeSteps } from "./keptSteps";

/**
 * The callbacks for all parts of the designer. The object stays the same while the designer is open, so that `memo`
 * works.
 */
export type BuilderHandlers = ReturnType<typeof createBuilderHandlers>;

/**
 * All groups get the same designer and so share one session. They are spread into one flat object:
 * if two groups used the same name, only the later one would remain.
 */
export function createBuilderHandlers(designer: Designer) {
  return {
    ...createSessionHandlers(designer),
    ...createSectionHandlers(designer),
    ...createPageHandlers(designer),
    ...createLibraryHandlers(designer),
    ...createTemplateHandlers(designer),
    ...createGuidanceHandlers(designer),
    ...createHistoryHandlers(designer),
    ...createClosingHandlers(designer),
    ...createCodeHandlers(designer),
  };
}

interface OpenDesigner {
  session: StoreApi<EditingSession>;
  handlers: BuilderHandlers;
}

/**
 * Opens the designer. Its draft is read from the settings only once, although other props may change while it is open.
 */
export function useBuilderHandlers(props: PremiumStoreBuilderProps): OpenDesigner {
  // Starts with the first props, so that `getProps` has an answer before any effect has run.
  const latest = useRef(props);
  // No setter is taken, so nothing can replace this object while the component is mounted.
  const [designer] = useState((): OpenDesigner => {
    const session = createStore(() =>
      resumeSteps(
        openEditingSession({
          store: props.store,
          config: props.premiumStoreConfig,
          restorePoints: loadPremiumRestorePoints(getHistoryScope(props), props.store).entries,
          experienceMode: readPremiumBuilderExperienceMode(),
          isTrayCollapsed: readPremiumBuilderTrayCollapsed(),
        }),
      ),
    );
    // `getProps` reads the ref at the time of the call. Passing `props` here would tie the
    // handlers to the first render for good.
    return { session, handlers: createBuilderHandlers({ session, getProps: () => latest.current }) };
  });
  // Has no dependency list, so it runs after every commit. It stands before the next effect so
  // that subscribers woken by the session's change already find the new props.
  useLayoutEffect(() => {
    latest.current = props;
  });
  const { store, premiumStoreConfig } = props;
  useLayoutEffect(() => {
    const savedDraft = normalizePremiumStoreConfig(premiumStoreConfig, store);
    // Compares by identity: a draft with equal content in a new object counts as changed.
    const isKnown = (session: EditingSession) => session.store === store && session.savedDraft === savedDraft;
    // Returning the same session makes zustand skip its subscribers. Otherwise only these two
    // fields are merged in, and the rest of the session stays as it is.
    designer.session.setState((session) => (isKnown(session) ? session : { store, savedDraft }));
  }, [designer, store, premiumStoreConfig]);
  // Fields that are being closed still pass on the letters typed last, so `onLeave` has to run after them.
  useEffect(() => () => queueMicrotask(designer.handlers.onLeave), [designer]);
  return designer;
}
