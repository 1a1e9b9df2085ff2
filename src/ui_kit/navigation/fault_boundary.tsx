import { Component, type ReactNode } from 'react';

interface FaultBoundaryProps {
  /** Takes the broken content away; what it puts in its place can offer another try. */
  onFault?: () => void;
  /** What stands in place of the broken content. */
  instead?: ReactNode;
  children: ReactNode;
}

/** Keeps a fault in one page, row or message from taking down what is around it. */
export class FaultBoundary extends Component<FaultBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  override componentDidCatch() {
    this.props.onFault?.();
  }

  override render() {
    return this.state.isBroken ? this.props.instead : this.props.children;
  }
}
