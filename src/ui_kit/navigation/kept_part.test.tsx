import { act, render, waitFor } from '@testing-library/react';
import { observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { expect, it } from 'vitest';
import { type ScreenScope, useScreen } from '../screen_model';
import { KeptPart, LayerStackView, type PageView, page, replaceAll } from '.';
import { stack } from './stack';

const chosen = observable.box('a');
const scopes = new Map<string, ScreenScope[]>();
const awake = new Set<string>();

const Tab = ({ name }: { name: string }) => {
  useScreen((scope) => ({ load: () => scopes.set(name, [...(scopes.get(name) ?? []), scope]) }));
  useEffect(() => {
    awake.add(name);
    return () => void awake.delete(name);
  }, [name]);
  return null;
};
const Tabs: PageView = observer(() =>
  ['a', 'b'].map((name) => (
    <KeptPart key={name} shown={chosen.get() === name}>
      <Tab name={name} />
    </KeptPart>
  )),
);

const choose = (name: string) => act(async () => chosen.set(name));
/** Waits for all page animations to end. */
const settle = () => waitFor(() => expect(stack.layers.every(({ phase }) => phase === 'open')).toBe(true));

it('a hidden part keeps its models until the page closes, but its effects stop', async () => {
  render(<LayerStackView placeholder={() => null} />);
  replaceAll(page(() => Tabs));
  await settle();
  for (const name of ['b', 'a', 'b']) await choose(name);
  expect([...awake]).toEqual(['b']);
  const all = () => ['a', 'b'].map((name) => scopes.get(name)?.map((scope) => scope.isOpen));
  expect(all()).toEqual([[true], [true]]);

  replaceAll(page(() => () => null));
  await settle();
  expect(all()).toEqual([[false], [false]]);
});
