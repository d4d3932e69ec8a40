import type { StoreApi } from "zustand/vanilla";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { type ChangeBuilder, commitBuilder, type EditingSession, getSessionBuilder, lookAt } from "../editingSession";

/**
 * What all handlers of the designer work with. They read the state when they are called, so none works on an outdated
 * draft.
 */
export interface Designer {
  session: StoreApi<EditingSession>;
  /** Returns the current props of the designer. */
  getProps: () => PremiumStoreBuilderProps;
}

/** Changes the design as one step to undo. `shown` is what the session shows afterwards. */
export function edit({ session }: Designer, change: ChangeBuilder, shown: Partial<EditingSession> = {}): void {
  session.setState((current) => ({ ...commitBuilder(current, change), ...shown }));
}

/** Opens another page or another kind of screen. */
export function look({ session }: Designer, choose: ChangeBuilder): void {
  session.setState((current) => lookAt(current, choose));
}

export const readBuilder = ({ session }: Designer): PremiumBuilder => getSessionBuilder(session.getState());
