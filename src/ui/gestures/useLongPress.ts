import { useCallback, useEffect, useLayoutEffect, useState } from "react";
import { createLongPressController } from "./longPressController";
import type { LongPressContext, LongPressOptions } from "./longPressOptions";

/**
 * The long press for a component: `<li {...getLongPressProps({ id })}>` on each element that takes it. While the options are
 * the same object, so is `getLongPressProps`: a long list can hand it to its rows.
 */
export function useLongPress<Context extends LongPressContext>(options: LongPressOptions<Context>) {
  const [controller] = useState(() => createLongPressController(options));
  useLayoutEffect(() => controller.update(options));
  useEffect(() => controller.dispose, [controller]);

  const { cancel, consumeClick, isLongPressed } = controller;
  const getLongPressProps = useCallback(
    (context: Context) => controller.getLongPressProps(context, options),
    [controller, options],
  );
  return { getLongPressProps, cancel, consumeClick, isLongPressed };
}
