import type { StoreApi } from "zustand/vanilla";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumStoreBuilderProps } from "../builderProps";
import { type ChangeBuilder, commitBuilder, type EditingSession, getSessionBuilder, lookAt } from "../editingSession";

/** What all callbacks of the designer stand on. They read when they are called: none acts on a draft that is gone. */
export interface Designer {
  session: StoreApi<EditingSession>;
  /** As the settings hand them in now. */
  getProps: () => PremiumStoreBuilderProps;
}

/** One step, and what the person sees after it. */
export function edit({ session }: Designer, change: ChangeBuilder, shown: Partial<EditingSession> = {}): void {
  session.setState((current) => ({ ...commitBuilder(current, change), ...shown }));
}

/** Another page, or another kind of screen. */
export function look({ session }: Designer, choose: ChangeBuilder): void {
  session.setState((current) => lookAt(current, choose));
}

export const readBuilder = ({ session }: Designer): PremiumBuilder => getSessionBuilder(session.getState());
