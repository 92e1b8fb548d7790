import { useMemo } from 'react';
import { toast } from '#/components/ui/toast/toast';
import { useVynJsonState } from '#/native-package';

/** Gets done what may take a while; one after the other. */
export type LongWork = (work: {
  /** What the user reads meanwhile. */
  says: string;
  /** And when it fails. */
  failure: string;
  run(): unknown;
}) => Promise<void>;

export const opening = (name: string) => `Opening “${name}”…`;

const nextFrame = () => new Promise((resolve) => setTimeout(resolve, 32));

/** What is being done (null = nothing), which covers the library until it ends. */
export function useLongWork(): [string | null, LongWork] {
  const [says, setSays] = useVynJsonState<string | null>('chrome:DrawingManager:loadingName', null);
  const work = useMemo<LongWork>(() => {
    let last = Promise.resolve();
    return ({ says, failure, run }) => {
      last = last.then(async () => {
        setSays(says);
        // Some of it leaves no time to draw what it says.
        await nextFrame();
        try {
          await run();
        } catch (error) {
          console.error(failure, error);
          toast.error(failure);
        } finally {
          setSays(null);
        }
      });
      return last;
    };
  }, [setSays]);
  return [says, work];
}
