import { useState } from 'react';
import { PrimaryActionButton } from '../basics/action_buttons';
import { type PageView, page, push } from '../navigation';
import { SheetFrame } from '../overlays/sheet_frame';
import {
  type CalendarDay,
  calendarDay,
  type DayParts,
  daysInMonth,
  dayWithin,
  fitDay,
  partsOf,
} from './calendar_day';
import { WHEEL_HEIGHT, WheelColumn } from './wheel_column';

interface DateRange {
  firstDate: CalendarDay;
  lastDate: CalendarDay;
}

interface DateWheelPickerProps extends DateRange {
  initialDate: CalendarDay;
  onConfirm: (date: CalendarDay) => void;
}

const numbered = (count: number, first: number, unit: string) =>
  Array.from({ length: count }, (_, index) => `${first + index} ${unit}`);

function DateWheelPicker({ initialDate, firstDate, lastDate, onConfirm }: DateWheelPickerProps) {
  // Keeps the 31st while the wheel passes through February.
  const [wanted, setWanted] = useState(() => partsOf(initialDate));
  const date = fitDay(wanted);
  const { year, month, day } = date;
  const firstYear = partsOf(firstDate).year;
  const yearCount = partsOf(lastDate).year - firstYear + 1;
  const chosen = dayWithin(calendarDay(date), firstDate, lastDate);
  const turn = (change: Partial<DayParts>) => setWanted((before) => ({ ...before, ...change }));

  return (
    <>
      {/* On a rotated phone, the upper and lower edges of the wheels are cut off. */}
      <div
        className="relative mb-14 overflow-hidden rounded-20 border bg-page-background"
        style={{ height: WHEEL_HEIGHT }}
      >
        <div className="absolute inset-x-10 top-1/2 h-44 -translate-y-1/2 rounded-[13px] bg-accent-tint" />
        <div className="absolute inset-x-0 top-1/2 flex -translate-y-1/2" style={{ height: WHEEL_HEIGHT }}>
          <WheelColumn
            name="年"
            labels={numbered(yearCount, firstYear, '年')}
            selectedIndex={year - firstYear}
            onSelected={(index) => turn({ year: firstYear + index })}
          />
          <WheelColumn
            name="月"
            labels={numbered(12, 1, '月')}
            selectedIndex={month - 1}
            onSelected={(index) => turn({ month: index + 1 })}
          />
          <WheelColumn
            name="日"
            labels={numbered(daysInMonth(year, month), 1, '日')}
            selectedIndex={day - 1}
            onSelected={(index) => turn({ day: index + 1 })}
          />
        </div>
      </div>
      <PrimaryActionButton label={`确定\u00a0\u00a0${chosen}`} onPressed={() => onConfirm(chosen)} />
    </>
  );
}

interface DateQuestion extends DateRange {
  title: string;
  initialDate: CalendarDay;
}

const DateSheet: PageView<DateQuestion, CalendarDay> = ({
  title,
  initialDate,
  firstDate,
  lastDate,
  close,
}) => (
  <SheetFrame title={title} subtitle="上下滑动选择日期" scrollable={false}>
    <DateWheelPicker
      initialDate={dayWithin(initialDate, firstDate, lastDate)}
      firstDate={firstDate}
      lastDate={lastDate}
      onConfirm={close}
    />
  </SheetFrame>
);

const dateSheet = page(() => DateSheet, 'sheet');

/** Lets the user pick a date within a range. */
export const pickDate = (question: DateQuestion) => push(dateSheet, question);
