/*
 * Runs the canvas scene: it sizes the canvas, scatters the nodes, draws once and then repeats on a
 * timer if motion is allowed. `size` is one object that a resize changes in place, so later moves
 * and drawings keep to the new width.
 */
import { useEffect, useRef } from 'react';
import { useMayLoop } from '../../lib/use-may-loop.ts';
import { drawScene, moveNodes, scatterNodes } from './resolve-scene.ts';

/** The points drift by a few pixels a second: more drawings would look the same and keep the processor busy. */
const DRAWING_MS = 100;
/**
 * Six moves each 100 ms make 60 a second, in steps too small to see.
 */
const MOVES_A_DRAWING = 6;

/** Decoration: a standing picture for those who want no motion. */
export function ResolveAnimation({ height = 300 }: { height?: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const mayLoop = useMayLoop();

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const size = { width: 0, height };
    const fitWidth = () => {
      const ratio = devicePixelRatio || 1;
      size.width = context.canvas.clientWidth || 480;
      // Setting the width resets the context, so the scale below doesn't pile up. It also wipes
      // the picture, which is why a resize draws again.
      context.canvas.width = size.width * ratio;
      context.canvas.height = height * ratio;
      context.scale(ratio, ratio);
    };
    fitWidth();
    const nodes = scatterNodes(size);
    let time = 0;
    const draw = () => drawScene(context, nodes, size, time);
    const moveOn = () => {
      for (let move = 0; move < MOVES_A_DRAWING; move++) moveNodes(nodes, size);
      time += 0.004 * MOVES_A_DRAWING;
      draw();
    };
    draw();
    const timer = mayLoop ? setInterval(moveOn, DRAWING_MS) : undefined;
    const onResize = () => {
      fitWidth();
      draw();
    };
    window.addEventListener('resize', onResize);
    return () => {
      clearInterval(timer);
      window.removeEventListener('resize', onResize);
    };
  }, [height, mayLoop]);

  return <canvas ref={canvas} className="vr-home-animation" style={{ height }} aria-hidden />;
}
