import { type ComponentType, type LazyExoticComponent, lazy } from "react";

type Module<Props> = { default: ComponentType<Props> };

type LazyAhead<Props> = LazyExoticComponent<ComponentType<Props>> & {
  /** Loads the code before it is first needed, so that it is shown at once. */
  loadAhead(): Promise<void>;
};

/**
 * React's `lazy()` for code that can be loaded before it is needed. By itself `lazy()` waits also for what is there by now, and
 * each such wait shows what stands in for the screen, for 300 ms at least.
 */
export function lazyAhead<Props = object>(load: () => Promise<Module<Props>>): LazyAhead<Props> {
  let loaded: Module<Props> | undefined;
  const Component = lazy(() => (loaded ? answerAtOnce(loaded) : load()));
  const loadAhead = async () => {
    loaded ??= await load();
  };
  return Object.assign(Component, { loadAhead });
}

/** A promise tells what it holds only later. React takes an answer that comes at once. */
function answerAtOnce<Value>(value: Value): Promise<Value> {
  // biome-ignore lint/suspicious/noThenProperty: that is what React calls
  return { then: (take: (value: Value) => unknown) => take(value) } as Promise<Value>;
}
