import type { OrderTask, RunningOrderTasks } from "../card/orderActions";

/** The tasks that the page waits for, and must not start twice. */
export interface OrderTasks {
  isRunning(task: OrderTask): boolean;
  run(task: OrderTask, orderId: string, work: () => Promise<unknown>): Promise<void>;
}

/** The cards show what runs for them. */
export function createOrderTasks(show: (running: RunningOrderTasks) => void): OrderTasks {
  let running: RunningOrderTasks = {};
  const mark = (task: OrderTask, orderId: string) => {
    running = { ...running, [task]: orderId };
    show(running);
  };
  return {
    isRunning: (task) => Boolean(running[task]),
    async run(task, orderId, work) {
      mark(task, orderId);
      try {
        await work();
      } finally {
        // The same task may have begun for another order meanwhile.
        if (running[task] === orderId) mark(task, "");
      }
    },
  };
}
