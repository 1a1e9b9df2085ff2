/*
 * Exercises page navigation with a page that can open another copy of itself one level deeper,
 * open a sheet, hold back the back action once and return an answer. The answer given to close
 * travels back through the promise of the push that opened the page and appears in the page below.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { namePages, type PageView, page, push, useBack } from '@/ui_kit/navigation';

const Rows = () => (
  <>
    {Array.from({ length: 100 }, (_, row) => (
      <p key={row} className="border-b px-16 py-12">
        第 {row + 1} 行
      </p>
    ))}
  </>
);

const button = 'm-8 h-44 rounded-14 bg-accent-tint px-16 text-accent';

/**
 * The handlers may name table and sheet although both are defined further down, because they read
 * them on a tap, after the module has loaded. A page closed without an answer yields the fallback
 * text through the ?? operator.
 */
const DeepPage: PageView<{ depth: number }, string> = observer(({ depth, close }) => {
  const [answer, setAnswer] = useState('');
  const [asks, setAsks] = useState(false);
  // A handler is registered only while asks is true. The first back clears the flag, and the next
  // render passes undefined again, so a single back is intercepted.
  useBack(asks ? () => setAsks(false) : undefined);
  return (
    <div className="h-full scroll-y" data-testid={`depth-${depth}`}>
      <h1 className="p-16 text-19">第 {depth} 层</h1>
      <Tappable
        className={button}
        onTap={async () => setAnswer((await push(table.deep, { depth: depth + 1 })) ?? '没有回答')}
      >
        打开下一层
      </Tappable>
      <Tappable className={button} onTap={() => push(sheet)}>
        打开面板
      </Tappable>
      <Tappable className={button} onTap={() => setAsks(true)}>
        {asks ? '返回先问' : '让返回先问一次'}
      </Tappable>
      <Tappable className={button} onTap={() => close(`第 ${depth} 层的回答`)}>
        回答并关闭
      </Tappable>
      <output className="block px-16">{answer}</output>
      <Rows />
    </div>
  );
});

const Sheet: PageView = () => <div className="rounded-t-28 bg-surface p-28">面板</div>;
const sheet = page(() => Sheet, 'sheet');
const table = namePages({ deep: page(() => DeepPage) });

export default function Navigation() {
  return (
    <Tappable className={button} onTap={() => push(table.deep, { depth: 1 })}>
      打开第一层
    </Tappable>
  );
}
