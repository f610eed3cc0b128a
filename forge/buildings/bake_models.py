"""Runs inside Blender: blender -b --factory-startup -P bake_models.py -- OUT_FOLDER draft|final stem ..."""
import os
import sys
HERE = os.path.dirname(os.path.abspath(__file__))
sys.path[:0] = [HERE, os.path.dirname(HERE)]
import bake
import plans

out, how, *stems = sys.argv[sys.argv.index('--') + 1:]
for stem in stems:
    bake.export(plans.build(stem), out, how == 'draft')
