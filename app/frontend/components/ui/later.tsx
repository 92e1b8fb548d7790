/** Parts of the app that a start can do without: their code comes in quiet moments, or when they are first wanted. */
import { type ComponentType, useEffect, useState } from 'react';
import { whenIdle } from '#/lib/time/whenIdle';
import { useVynValueState } from '#/native-package';
import { Once } from './Once';
import { toast } from './toast/toast';

class Part<P> {
  content: ComponentType<P> | undefined;

  constructor(private readonly bring: () => Promise<ComponentType<P>>) {
    parts.push(this);
  }

  async load() {
    this.content ??= await this.bring();
    return this.content;
  }
}

const parts: { load(): Promise<unknown> }[] = [];

/** Nothing shows in its place until it is there. */
export function later<P extends object>(bring: () => Promise<ComponentType<P>>): ComponentType<P> {
  const part = new Part(bring);
  return (props) => <Later part={part} props={props} />;
}

/** For a panel or a dialog: made when its slot first opens it, and kept. */
export function onceOpened<P extends { openBind: string }>(bring: () => Promise<ComponentType<P>>): ComponentType<P> {
  const part = new Part(bring);
  return (props) => <OnceOpened part={part} props={props} />;
}

interface PartProps<P> {
  part: Part<P>;
  props: P;
}

function Later<P extends object>({ part, props }: PartProps<P>) {
  const [Content, setContent] = useState(() => part.content);
  // Tried again whenever it is drawn anew.
  useEffect(() => {
    if (Content) return;
    part.load().then(
      (content) => setContent(() => content),
      (error) => {
        console.error('A part of the app is out of reach', error);
        toast.error("This part of Vyn couldn't be loaded");
      },
    );
  });
  return Content && <Content {...props} />;
}

function OnceOpened<P extends { openBind: string }>({ part, props }: PartProps<P>) {
  return (
    <Once when={useVynValueState(props.openBind) >= 1}>
      <Later part={part} props={props} />
    </Once>
  );
}

/** Brings the code of all parts, one in each quiet moment. */
export async function loadTheRest() {
  for (const part of parts) {
    await new Promise<void>((quiet) => void whenIdle(quiet));
    // Whoever wants it hears of a failure.
    await part.load().catch(() => {});
  }
}
