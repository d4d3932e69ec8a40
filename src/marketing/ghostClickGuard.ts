/**
 * A touch that closed something is followed by a click on whatever lay beneath. This guard swallows that one click, and
 * no other: it must come soon, from the same pointer and near the touch.
 */
const LONGEST_DELAY_MS = 800;
const LONGEST_DISTANCE_PX = 24;

export function createGhostClickGuard(document: Document) {
  let press: { at: number; pointerId: number; x: number; y: number } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function disarm(): void {
    clearTimeout(timer);
    press = undefined;
    document.removeEventListener("click", judgeClick, true);
  }

  function judgeClick(event: MouseEvent): void {
    const isGhost = press !== undefined && isEchoOf(press, event);
    disarm();
    if (!isGhost) return;
    if (event.cancelable) event.preventDefault();
    event.stopImmediatePropagation();
  }

  function arm({ pointerId, clientX = 0, clientY = 0 }: PointerEvent): void {
    disarm();
    press = { at: Date.now(), pointerId, x: clientX, y: clientY };
    document.addEventListener("click", judgeClick, true);
    timer = setTimeout(disarm, LONGEST_DELAY_MS);
  }

  return { arm, disarm };
}

function isEchoOf(press: { at: number; pointerId: number; x: number; y: number }, click: MouseEvent): boolean {
  const delay = Date.now() - press.at;
  const clickPointer = Number("pointerId" in click ? click.pointerId : Number.NaN);
  const isSamePointer = clickPointer === press.pointerId || ![clickPointer, press.pointerId].every(Number.isFinite);
  const distance = Math.hypot((click.clientX ?? 0) - press.x, (click.clientY ?? 0) - press.y);
  return delay >= 0 && delay <= LONGEST_DELAY_MS && isSamePointer && distance <= LONGEST_DISTANCE_PX;
}
