/**
 * Decides when a finger that drags a sheet down means to close it: quickly and far enough, or slowly with a last flick
 * downwards. A finger that scrolls, wavers or turns back means something else.
 */
export interface ModalSwipeState {
  startX: number;
  startY: number;
  lastX: number;
  lastY: number;
  /** The sheet follows the finger. */
  active: boolean;
  offset: number;
  startedAt: number;
  lastMoveAt: number;
  lastDownwardMoveAt: number;
  lastStepY: number;
  postLongPressDownwardDistance: number;
}

const MAX_OFFSET_PX = 360;
const DISMISS_PX = 144;
const FLICK_PX = 24;
const FLICK_MS = 180;
const TOP_TOLERANCE_PX = 2;
const LONG_PRESS_MS = 500;

export function areScrollPositionsAtTop(positions: number[]): boolean {
  return positions.every((position) => position <= TOP_TOLERANCE_PX);
}

/** The state of a new swipe. Null while a list inside the sheet is scrolled, since the finger then moves the list. */
export function createModalSwipeState({
  startX = 0,
  startY = 0,
  scrollPositions = [] as number[],
  startedAt = 0,
}): ModalSwipeState | undefined {
  if (!areScrollPositionsAtTop(scrollPositions)) return undefined;
  return {
    startX,
    startY,
    lastX: startX,
    lastY: startY,
    active: false,
    offset: 0,
    startedAt,
    lastMoveAt: startedAt,
    lastDownwardMoveAt: 0,
    lastStepY: 0,
    postLongPressDownwardDistance: 0,
  };
}

/** The state after a move; null when the gesture is over. */
export function updateModalSwipeState(
  state: ModalSwipeState,
  { x = 0, y = 0, at = 0, longPressMs = LONG_PRESS_MS },
): ModalSwipeState | undefined {
  const lastMoveAt = Math.max(state.lastMoveAt, at);
  const total = { x: x - state.startX, y: y - state.startY };
  const step = { x: x - state.lastX, y: y - state.lastY };
  if (state.active ? turnsBack(total, step) : goesElsewhere(total)) return undefined;

  const moved = { ...state, lastX: x, lastY: y, lastMoveAt, lastStepY: step.y };
  const isDownward = total.y >= 10 && total.y > 1.15 * Math.abs(total.x);
  if (!state.active && !isDownward) return moved;

  const next = { ...moved, active: true, offset: Math.min(MAX_OFFSET_PX, Math.max(0, total.y)) };
  if (lastMoveAt - state.startedAt <= longPressMs || step.y <= 0) return next;
  const postLongPressDownwardDistance = state.postLongPressDownwardDistance + step.y;
  return { ...next, lastDownwardMoveAt: lastMoveAt, postLongPressDownwardDistance };
}

export function shouldDismissModalSwipe(
  state: ModalSwipeState | undefined,
  { releasedAt = 0, longPressMs = LONG_PRESS_MS },
): boolean {
  if (!state?.active || state.offset <= DISMISS_PX) return false;
  const end = Math.max(state.lastMoveAt, releasedAt);
  if (end - state.startedAt <= longPressMs) return true;
  const sinceFlick = end - state.lastDownwardMoveAt;
  return (
    state.postLongPressDownwardDistance >= FLICK_PX && state.lastStepY > 0 && sinceFlick >= 0 && sinceFlick <= FLICK_MS
  );
}

interface Distance {
  x: number;
  y: number;
}

function turnsBack(total: Distance, step: Distance): boolean {
  const [sideways, vertical] = [Math.abs(step.x), Math.abs(step.y)];
  return total.y <= 0 || (step.y < -18 && vertical > sideways) || (sideways > 30 && sideways > 1.4 * vertical);
}

function goesElsewhere({ x, y }: Distance): boolean {
  const sideways = Math.abs(x);
  return y < -10 || (sideways > 12 && sideways > 1.15 * Math.abs(y));
}
