import { useLayoutEffect, useRef, useState } from "react";
import { createStore, type StoreApi } from "zustand/vanilla";
import { readPremiumBuilderExperienceMode, readPremiumBuilderTrayCollapsed } from "./builderPreferences";
import type { PremiumStoreBuilderProps } from "./builderProps";
import { type EditingSession, openEditingSession } from "./editingSession";
import type { Designer } from "./handlers/designer";
import { createLibraryHandlers } from "./handlers/libraryHandlers";
import { createPageHandlers } from "./handlers/pageHandlers";
import { createSectionHandlers } from "./handlers/sectionHandlers";
import { createSessionHandlers } from "./handlers/sessionHandlers";

/** What the designer's parts report to. It is the same object as long as the designer is open, so that `memo` holds. */
export type BuilderHandlers = ReturnType<typeof createBuilderHandlers>;

export function createBuilderHandlers(designer: Designer) {
  return {
    ...createSessionHandlers(designer),
    ...createSectionHandlers(designer),
    ...createPageHandlers(designer),
    ...createLibraryHandlers(designer),
  };
}

interface OpenDesigner {
  session: StoreApi<EditingSession>;
  handlers: BuilderHandlers;
}

/** What the settings hand in may change while the designer is open. Its draft stays: it is taken from them once. */
export function useBuilderHandlers(props: PremiumStoreBuilderProps): OpenDesigner {
  const latest = useRef(props);
  const [designer] = useState((): OpenDesigner => {
    const session = createStore(() =>
      openEditingSession({
        store: props.store,
        config: props.premiumStoreConfig,
        experienceMode: readPremiumBuilderExperienceMode(),
        isTrayCollapsed: readPremiumBuilderTrayCollapsed(),
      }),
    );
    return { session, handlers: createBuilderHandlers({ session, getProps: () => latest.current }) };
  });
  useLayoutEffect(() => {
    latest.current = props;
  });
  const { store } = props;
  useLayoutEffect(() => {
    designer.session.setState((session) => (session.store === store ? session : { store }));
  }, [designer, store]);
  return designer;
}
